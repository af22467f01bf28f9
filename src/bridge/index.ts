// Runs before the page's own scripts and creates `orvane`, which sends requests to the back end. Page scripts can't change or
// replace this object.
import { createBridge, type SendRequest } from './bridge.ts';

/**
 * Sends a request to the back end. `src/shell` wraps this script in a function that defines `request`, so the page's own scripts
 * can't call `request`.
 */
declare const request: SendRequest;

Object.defineProperty(globalThis, 'orvane', { value: createBridge(request), enumerable: true });

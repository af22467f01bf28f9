// Runs in the window before the page's own scripts and gives the page the bridge, which it can neither change nor replace.
import { createBridge, type SendRequest } from './bridge.ts';

/** The desktop layer's way to the back end. It is a variable around this script, never a part of the page. */
declare const request: SendRequest;

Object.defineProperty(globalThis, 'orvane', { value: createBridge(request), enumerable: true });

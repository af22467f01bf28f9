// Sends administrators' requests to the lab's server, and turns its refusals into errors.
import { AccessError } from '@orvane/application';
import { type ContentProblem, type Image, isDrawable, problemsSchema } from '@orvane/contracts';
import { DomainError } from '@orvane/domain';
import type { z } from 'zod';
import { discard, responseImageType } from './http.ts';
import { type ComputerOptions, type LabRequest, readBodyIfValid, readRefusal, sendRequestAsComputer } from './requests.ts';

/** The server's error codes that are passed on unchanged. Any other refusal is reported by its HTTP status. */
const KNOWN: ReadonlySet<string> = new Set([
  // Error codes for staff, roles and logins
  'LAST_ADMIN',
  'CANNOT_CHANGE_OWN_ACCESS',
  'CANNOT_GRANT_PERMISSION',
  'CANNOT_GRANT_LIMIT',
  'USERNAME_TAKEN',
  'LOGIN_EXISTS',
  'NO_LOGIN',
  'STAFF_ROLE_IN_USE',
  'STAFF_ROLE_NAME_TAKEN',
  'STAFF_NOT_FOUND',
  'STAFF_WORKS_AT_OTHER_LABS',
  'STAFF_ONLY_WORKS_HERE',
  'STAFF_ALREADY_SIGNS',
  'ALREADY_A_MEMBER',
  // Error codes for managing company administrators
  'NOT_COMPANY_ADMIN',
  'LAST_COMPANY_ADMIN',
  'OWN_ACCESS',
  // Error codes used in several areas
  'NOT_FOUND',
  'FORBIDDEN',
  'TOO_MANY_ATTEMPTS',
  'ALREADY_RETIRED',
  'ALREADY_VOIDED',
  'BUILT_IN',
  'REASON_REQUIRED',
  // Error codes for lab computers
  'NEEDS_LAB_COMPUTER',
  'LAB_COMPUTER_RETIRED',
  'INVALID_INVOICE_CODE',
  'INVOICE_CODE_TAKEN',
  // Error codes for the catalog of tests
  'SHORT_CODE_TAKEN',
  'SHORT_CODE_REQUIRED',
  'ALREADY_TURNED_ON',
  'INVALID_CONTENT',
  'UNKNOWN_DEPARTMENT',
  'RULES_OVERLAP',
  'STALE_REVIEW',
  'CONFIRM_ASSUMED',
  'NOT_PENDING',
  // Error codes for the equipment and outside labs that run tests, and for the cost of these tests
  'EQUIPMENT_NAME_TAKEN',
  'NO_EQUIPMENT',
  'SOURCE_NOT_FOUND',
  'SOURCE_RETIRED',
  'RATE_BACKDATED',
  'RATE_EXISTS',
  // Error codes for the accounts of the lab's clients (business customers). Despite its name, `PATIENT_PAYMENT_ID_TAKEN` is about
  // a client's payment.
  'PAYMENT_MODE_NOT_FOUND',
  'PATIENT_PAYMENT_ID_TAKEN',
  'OPENING_ID_TAKEN',
  // Error codes for vendors and categories
  'BUILT_IN_CATEGORY',
  'CATEGORY_NOT_FOUND',
  'CATEGORY_RETIRED',
  'VOUCHER_ENTRY_CATEGORY_NOT_FOUND',
  'VENDOR_NOT_FOUND',
  'VENDOR_RETIRED',
  'VENDOR_NOT_OUTLAB',
  'VENDOR_IN_USE_AS_OUTLAB',
  'NOT_AN_OUTLAB',
  // Error codes for lab work, closed months and letterheads
  'TEST_NOT_SPLIT',
  'NOT_A_CHAIN_HEAD',
  'MONTH_NOT_CLOSABLE',
  'MONEY_WRITER_FAILED',
  'LETTERHEAD_IN_USE',
  'LETTERHEAD_HIDDEN',
  'NO_VERSION',
  'NO_DRAFT',
  'UNKNOWN_PICTURE',
]);

const BY_STATUS: Readonly<Record<number, string>> = {
  400: 'INVALID_REQUEST',
  403: 'FORBIDDEN',
  404: 'NOT_FOUND',
  426: 'UPGRADE_REQUIRED',
  429: 'TOO_MANY_ATTEMPTS',
};

/** Lists why the server refused a test's content, so that the screen can show each reason next to its field. */
export class InvalidContentError extends DomainError {
  override readonly name = 'InvalidContentError';
  readonly problems: readonly ContentProblem[];

  constructor(problems: readonly ContentProblem[]) {
    super('INVALID_CONTENT', 'INVALID_CONTENT');
    this.problems = problems;
  }
}

/**
 * Sends administrators' requests to the lab's server. Throws an `AccessError` if there is no connection or the online login has
 * ended. All other errors are `DomainError`s.
 */
export class AdminRequests {
  readonly #options: ComputerOptions;

  constructor(options: ComputerOptions) {
    this.#options = options;
  }

  /** Creates a method that sends a request and returns the response, checked with the schema. */
  protected reads<Schema extends z.ZodType, Input extends unknown[]>(schema: Schema, request: (...input: Input) => LabRequest) {
    return async (token: string, ...input: Input): Promise<z.output<Schema>> => {
      const body = await readBodyIfValid(await this.#send(token, request(...input)), schema);
      // An invalid response isn't reported as `OFFLINE`, because the server was reached and may have made the change.
      if (body === undefined) throw new DomainError('SERVER_ERROR', 'SERVER_ERROR');
      return body;
    };
  }

  /** Creates a method that sends a request and returns nothing. */
  protected acts<Input extends unknown[]>(request: (...input: Input) => LabRequest) {
    return async (token: string, ...input: Input): Promise<void> => {
      await discard(await this.#send(token, request(...input)));
    };
  }

  /**
   * Creates a method that returns a stored picture, or null if the picture's data can't be displayed. The method throws if the
   * response isn't marked as an image.
   */
  protected readsPicture<Input extends unknown[]>(request: (...input: Input) => LabRequest) {
    return async (token: string, ...input: Input): Promise<Image | null> => {
      const answer = await this.#send(token, request(...input));
      const type = responseImageType(answer);
      if (!type) {
        await discard(answer);
        throw new DomainError('INVALID_REQUEST', 'INVALID_REQUEST');
      }
      // If the download breaks off, this throws an error instead of returning a part of the picture.
      const bytes = await answer.arrayBuffer().catch(() => Promise.reject(new DomainError('SERVER_ERROR', 'SERVER_ERROR')));
      return isDrawable(new Uint8Array(bytes)) ? { type, base64: Buffer.from(bytes).toString('base64') } : null;
    };
  }

  async #send(token: string, request: LabRequest): Promise<Response> {
    const answer = await sendRequestAsComputer(this.#options, request, token);
    if (answer.ok) return answer;
    const { code, problems } = await readRefusal(answer);
    // Status 401 means that the login has ended, whatever the response body says.
    if (answer.status === 401) throw new AccessError('NEEDS_ONLINE_LOGIN');
    if (code === 'INVALID_CONTENT') throw new InvalidContentError(problemsSchema.safeParse(problems).data ?? []);
    const told = typeof code === 'string' && KNOWN.has(code) ? code : (BY_STATUS[answer.status] ?? 'SERVER_ERROR');
    throw new DomainError(told, told);
  }
}

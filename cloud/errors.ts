/** Each kind of failure with its gRPC code and its HTTP status. */
const codes = {
  INVALID_ARGUMENT: [3, 400],
  NOT_FOUND: [5, 404],
  ALREADY_EXISTS: [6, 409],
  PERMISSION_DENIED: [7, 403],
  RESOURCE_EXHAUSTED: [8, 429],
  FAILED_PRECONDITION: [9, 400],
  ABORTED: [10, 409],
  UNIMPLEMENTED: [12, 501],
  INTERNAL: [13, 500],
  UNAVAILABLE: [14, 503],
  UNAUTHENTICATED: [16, 401],
} as const;

export type Status = keyof typeof codes;

/** A failure whose message may be told to the caller. Any other error is logged and answered without detail. */
export class CloudError extends Error {
  constructor(
    readonly status: Status,
    message: string,
  ) {
    super(message);
  }

  get grpcCode() {
    return codes[this.status][0];
  }

  get httpStatus() {
    return codes[this.status][1];
  }

  toJSON() {
    return { code: this.httpStatus, message: this.message, status: this.status };
  }
}

export const isOverLimit = (error: unknown) => error instanceof CloudError && error.status === 'RESOURCE_EXHAUSTED';

export const invalid = (message: string) => new CloudError('INVALID_ARGUMENT', message);
export const denied = (message = 'Missing or insufficient permissions.') => new CloudError('PERMISSION_DENIED', message);
export const notFound = (message: string) => new CloudError('NOT_FOUND', message);

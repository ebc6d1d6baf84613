import { CloudError } from '../errors';

/** The SDK turns each of these words into an error code of its own. */
type Reason =
  | 'DUPLICATE_LOCAL_ID'
  | 'EMAIL_EXISTS'
  | 'INVALID_CODE'
  | 'INVALID_EMAIL'
  | 'INVALID_ID_TOKEN'
  | 'INVALID_LOGIN_CREDENTIALS'
  | 'INVALID_PHONE_NUMBER'
  | 'MISSING_PASSWORD'
  | 'OPERATION_NOT_ALLOWED'
  | 'PHONE_NUMBER_EXISTS'
  | 'SESSION_EXPIRED'
  | 'SMS_NOT_SENT'
  | 'TOKEN_EXPIRED'
  | 'TOO_MANY_ATTEMPTS_TRY_LATER'
  | 'WEAK_PASSWORD';

export const refusal = (reason: Reason, detail?: string) => new CloudError('INVALID_ARGUMENT', detail ? `${reason} : ${detail}` : reason);

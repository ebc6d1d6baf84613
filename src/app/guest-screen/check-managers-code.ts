import { type CloudFunctions, errorCode } from '#platform';

/** For `askPasscode` on a device that may not read the shop's codes. */
export async function checkManagersCode(functions: CloudFunctions, shopkey: string, code: string): Promise<boolean | string> {
  try {
    const { ok } = await functions.call<{ ok: boolean }>('checkPasscode', { shopkey, kind: 'password_manage', code });
    return ok;
  } catch (error) {
    const tooMany = errorCode(error) === 'functions/resource-exhausted';
    return tooMany ? 'Too many wrong codes. Try again later.' : 'The code could not be checked. Check the connection.';
  }
}

import { Capacitor } from '@capacitor/core';
import { type Auth, PhoneAuthProvider, RecaptchaVerifier } from 'firebase/auth';
import type { Shell } from './shell/shell';
import type { CodeRequest } from './sign-in';

const RETRIEVAL_SECONDS = 110;

/** A phone proves that it is no robot by itself, so the simulated one has no check to pass. */
const simulatedProof = { type: 'recaptcha', verify: async () => 'simulated-shell', _reset() {} };

export function sendCode(auth: Auth, shell: Shell, request: CodeRequest): Promise<string> {
  if (Capacitor.isNativePlatform()) return sendFromPhone(request);
  return shell.native ? new PhoneAuthProvider(auth).verifyPhoneNumber(request.number, simulatedProof) : sendFromBrowser(auth, request);
}

async function sendFromBrowser(auth: Auth, { number, checkElement }: CodeRequest) {
  // A check can be drawn into an element only once.
  const place = document.getElementById(checkElement)!.appendChild(document.createElement('div'));
  const check = new RecaptchaVerifier(auth, place, { size: 'invisible' });
  try {
    return await new PhoneAuthProvider(auth).verifyPhoneNumber(number, check);
  } finally {
    check.clear();
    place.remove();
  }
}

/** The plug-in only has the code sent; it does not sign in itself. */
async function sendFromPhone(request: CodeRequest): Promise<string> {
  const { FirebaseAuthentication: plugin } = await import('@capacitor-firebase/authentication');
  await plugin.removeAllListeners();
  return new Promise((resolve, reject) => {
    let sentId: string | undefined;
    Promise.all([
      plugin.addListener('phoneCodeSent', ({ verificationId }) => resolve((sentId = verificationId))),
      plugin.addListener('phoneVerificationFailed', ({ message }) => reject(new Error(message))),
      plugin.addListener('phoneVerificationCompleted', ({ verificationCode }) => {
        if (sentId && verificationCode) request.retrieved(sentId, verificationCode);
        // Android vouched for the number without a message, which gives the web SDK nothing to sign in with.
        else if (!sentId) reject(new Error('No code was sent, please try again.'));
      }),
    ])
      .then(() => plugin.signInWithPhoneNumber({ phoneNumber: request.number, timeout: RETRIEVAL_SECONDS, skipNativeAuth: true }))
      .catch(reject);
  });
}

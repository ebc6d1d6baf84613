import type { Held } from '#platform';
import type { PaymentMethods } from '#records/payment';

const RETRIES = 3;
const RETRY_STEP_MS = 300;

/** Asks again after a failure, a few times in the life of the screen; null once those are used up. Ends with the `held` "loading". */
export async function loadPaymentMethods(
  screen: { countRetryPayMethod: number },
  held: Held,
  ask: () => Promise<PaymentMethods | undefined>,
): Promise<PaymentMethods | null> {
  const methods = await held.latest(
    'loading',
    ask().catch(() => undefined),
  );
  if (methods?.paymentMethods) return methods;
  if (screen.countRetryPayMethod >= RETRIES) return null;

  await held.wait('loading', RETRY_STEP_MS * ++screen.countRetryPayMethod);
  return loadPaymentMethods(screen, held, ask);
}

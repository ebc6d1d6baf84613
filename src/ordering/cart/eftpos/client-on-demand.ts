import type { EftposClient, TransactionCallbacks } from '#platform/payments';

const NOT_LOADED = 'The EFTPOS software could not be loaded. Please check the internet connection.';

/** A client that is there at once and fetches the real one at its first call. If that fails, the call's own callbacks say so. */
export function clientOnDemand(create: () => Promise<EftposClient>): EftposClient {
  let client: Promise<EftposClient> | undefined;

  function using(call: (client: EftposClient) => void, failed: () => void) {
    client ??= create();
    void client.then(call, error => {
      console.warn(NOT_LOADED, error);
      client = undefined;
      failed();
    });
  }

  const notStarted = (callbacks: TransactionCallbacks) => () => {
    callbacks.statusMessageCallback(NOT_LOADED);
    callbacks.transactionCompleteCallback({ result: 'NOT STARTED' });
  };

  return {
    pairTerminal: (mid, tid, report) =>
      using(
        real => real.pairTerminal(mid, tid, report),
        () => report({ status: 'failure', message: NOT_LOADED }),
      ),
    initiatePurchase: (request, callbacks) => using(real => real.initiatePurchase(request, callbacks), notStarted(callbacks)),
    initiateRefund: (request, callbacks) => using(real => real.initiateRefund(request, callbacks), notStarted(callbacks)),
    cancelCurrentTransaction: () =>
      using(
        real => real.cancelCurrentTransaction(),
        () => undefined,
      ),
    reconciliationReport: (request, answer) =>
      using(
        real => real.reconciliationReport(request, answer),
        () => answer({ result: 'failure', error: NOT_LOADED, type: request.type, format: request.format }),
      ),
  };
}

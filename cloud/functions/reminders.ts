import { type CollectionPath, DAY_MS, docIn, type DocPath, HOUR_MS } from '#records';
import { deleteField, type Transaction } from './documents';
import type { Job } from './function';
import { oneByOne } from './one-by-one';

/** A card payment in the functions' books. Its shop may forget the customer. */
export interface Remembered {
  /** When somebody must look whether it has. Missing once that is done, so that nobody is told twice. */
  remindAt?: Date;
}

/** Far longer than staff take to answer whoever has paid. */
export const answeredBy = (now: Date) => new Date(now.getTime() + 2 * HOUR_MS);

/** Looks once at each payment that is due, however long the cloud was switched off; and once more if `look` gives a time for that. */
export const remindOf = <Payment extends Remembered>(
  payments: CollectionPath<Payment>,
  look: (transaction: Transaction, payment: Payment, id: string, now: Date) => Promise<Date | undefined | void>,
): Job => ({
  schedule: { everyMinutes: 10 },
  async run({ documents, now }) {
    const due = await documents.list<Remembered>({ collection: payments, where: [['remindAt', '<=', now]] });
    await oneByOne(due, async ({ id }) => {
      const path = docIn(payments, id);
      const mark: DocPath<Remembered> = path;
      try {
        await documents.transaction(async transaction => {
          const payment = await transaction.get(path);
          const again = payment && (await look(transaction, payment, id, now));
          transaction.update(mark, { remindAt: again ?? deleteField() });
        });
      } catch (error) {
        await documents.update(mark, { remindAt: new Date(now.getTime() + DAY_MS) });
        throw error;
      }
    });
  },
});

import { createHmac } from 'node:crypto';
import { docPath, LONGEST_VISIT_MS } from '#records';
import type { Resources } from '../function';

const sealPath = docPath<{ secret: string }>('server/tablePasses');

async function secretOf({ documents }: Resources): Promise<string> {
  const known = await documents.get(sealPath);
  if (known) return known.secret;
  return documents.transaction(async transaction => {
    // Of two guests at once one is first.
    const seal = (await transaction.get(sealPath)) ?? { secret: documents.newId() };
    transaction.set(sealPath, seal);
    return seal.secret;
  });
}

const passUntil = async (until: number, shopkey: string, tableno: number, resources: Resources) => {
  const seal = createHmac('sha256', await secretOf(resources)).update(`${shopkey}/${tableno}/${until}`);
  return `${until}.${seal.digest('hex')}`;
};

/** For a guest who has entered a table's code. */
export const newTablePass = (shopkey: string, tableno: number, resources: Resources) =>
  passUntil(resources.now.getTime() + LONGEST_VISIT_MS, shopkey, tableno, resources);

/** Whether somebody of the party that has been there `since` a moment (ms) has got it. */
export async function isTablePass(pass: string, shopkey: string, tableno: number, since: number, resources: Resources) {
  const until = parseInt(pass);
  return (
    until > Math.max(resources.now.getTime(), since + LONGEST_VISIT_MS) && pass === (await passUntil(until, shopkey, tableno, resources))
  );
}

import { notFound } from '../../errors';
import type { Allowance, CloudFunction } from '../function';

const KINDS = ['password_manage', 'password_clearbill', 'unlockcode'] as const;
type Codes = Partial<Record<(typeof KINDS)[number], string | number | null>>;

/** At this pace, trying all codes of four digits takes a week. Counted for the shop, whoever asks. */
const WRONG_CODES: Allowance = { times: 5, minutes: 5 };

/** Checks one of a shop's codes for a device that may not read them. A shop without that code takes the empty text. */
export const checkPasscode: CloudFunction = {
  async call(input, { documents, limits }) {
    const [shopkey, kind, code] = [input.id('shopkey'), input.oneOf('kind', KINDS), input.optionalText('code', 100) ?? ''];
    const shop = await documents.get<Codes>(`list/${shopkey}`);
    if (!shop) throw notFound('There is no such shop.');

    const attempts = `passcode/${shopkey}/${kind}`;
    await limits.spend(attempts, WRONG_CODES);
    const ok = code === String((await documents.get<Codes>(`list/${shopkey}/private/codes`))?.[kind] ?? shop[kind] ?? '');
    if (ok) await limits.reset(attempts);
    return { ok };
  },
};

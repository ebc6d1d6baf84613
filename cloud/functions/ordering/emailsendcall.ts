import { isEmailAddress } from '#records';
import { denied, invalid } from '../../errors';
import { settings } from '../../settings';
import type { Allowance, CloudFunction } from '../function';

/** A guest asks for an invoice or two; a till sends them all day. */
const FROM_A_GUEST: Allowance = { times: 10, minutes: 60 };
const FROM_A_USER: Allowance = { times: 100, minutes: 60 };

/** A line break in a header would begin another header. */
const oneLine = (text: string) => text.replace(/\s+/g, ' ');

export const emailsendcall: CloudFunction = {
  async call(input, { caller, sender, limits, mail }) {
    const from = oneLine(input.text('from', 300));
    const address = /<([^<>]+)>$/.exec(from)?.[1] ?? '';
    if (!isEmailAddress(address) || !address.endsWith(`@${settings.mailDomain}`)) throw denied("That is not one of the system's senders.");
    const dest = input.text('dest', 300).trim();
    if (!isEmailAddress(dest)) throw invalid('"dest" must be one e-mail address.');
    const message = { from, dest, subject: oneLine(input.text('subject', 500)), content: input.text('content', 500_000) };

    await limits.spend(`mail/${sender}`, caller.kind === 'guest' ? FROM_A_GUEST : FROM_A_USER);
    await mail.send(message);
    return 'Sended';
  },
};

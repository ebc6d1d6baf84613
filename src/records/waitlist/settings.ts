/*
 * Fills the gaps in a shop's stored waitlist settings and tells from the result whether guests get
 * a text. Since `??` replaces just null and undefined, a stored false, 0 or empty text stands.
 */
import type { WaitConfig } from '../waiting-list';

/** A shop's settings, with what holds where it has stored none. */
export const waitSettings = (stored: WaitConfig = {}) => ({
  waitIntervalWork: stored.waitIntervalWork ?? 'variable',
  timeinterval: stored.timeinterval ?? undefined,
  customertype: stored.customertype ?? '',
  waitAvailable: stored.waitAvailable ?? true,
  waitClosedText: stored.waitClosedText ?? '',
  infantChairReady: stored.infantChairReady ?? false,
  preferences: stored.preferences ?? [],
  preferenceList: stored.preferenceList ?? [],
  useSMSalert: stored.useSMSalert ?? true,
  SMSalertLevel: stored.SMSalertLevel ?? 1,
  infantsAgeRange: stored.infantsAgeRange ?? null,
  childrenAgeRange: stored.childrenAgeRange ?? null,
});

export type WaitSettings = ReturnType<typeof waitSettings>;
type SmsSettings = Pick<WaitSettings, 'useSMSalert' | 'SMSalertLevel'>;

/**
 * The levels build on each other: level 2 passes this check and the next one. `Number` lets a
 * level that is stored as text count too.
 */
export const textsAtRegistration = ({ useSMSalert, SMSalertLevel }: SmsSettings) => useSMSalert && Number(SMSalertLevel) >= 1;
export const textsAtCall = ({ useSMSalert, SMSalertLevel }: SmsSettings) => useSMSalert && Number(SMSalertLevel) >= 2;

/** A number as it is stored: without separators, and an Australian one with "+61" in place of its leading 0. */
export function normalisePhone(typed: string | null | undefined): string {
  return dialNumber(typed).replace(/^(\+?610?|0(?=[1-9])|(?=4))/, '+61');
}

/** Whether a normalised number is a whole Australian one. */
export const isAustralianNumber = (number: string) => /^\+61\d{9}$/.test(number);

/** What follows "tel:" or "sms:": the digits, and a leading "+" without which an international number reaches nobody. */
export function dialNumber(text: string | null | undefined): string {
  return (/^\D*\+/.test(text ?? '') ? '+' : '') + (text ?? '').replace(/\D/g, '');
}

import { dialNumber, normalisePhone } from '#records';

const NATIONAL = /^\+?\(?\d{3}\)?[-\s.]?\d{3}[-\s.]?\d{4,6}$/;
/** Each country groups them in its own way. */
const INTERNATIONAL = /^\+(?:[-\s.()]*\d){10,15}$/;

/** Ten to twelve digits, together or in groups that begin with three and three; or a whole number with its country. */
export const isMobileNumber = (typed: string) => [NATIONAL, INTERNATIONAL].some(form => form.test(typed.trim()));

/** Without separators; a number that looks like an Australian mobile begins with "+61". */
export function storedNumber(typed: string): string {
  const number = dialNumber(typed);
  return /^(\+?61|0?4)/.test(number) ? normalisePhone(number) : number;
}

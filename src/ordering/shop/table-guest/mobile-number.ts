import { dialNumber, normalisePhone } from '#records';

/** Ten to twelve digits, together or in groups that begin with three and three. */
export const isMobileNumber = (typed: string) => /^\+?\(?\d{3}\)?[-\s.]?\d{3}[-\s.]?\d{4,6}$/.test(typed.trim());

/** Without separators; a number that looks like an Australian mobile begins with "+61". */
export function storedNumber(typed: string): string {
  const number = dialNumber(typed);
  return /^(\+?61|0?4)/.test(number) ? normalisePhone(number) : number;
}

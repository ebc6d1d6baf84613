/**
 * Tests user names and email addresses by their text alone, and holds the warning for each name
 * fault.
 */
export const NAME_WARNINGS = {
  short: 'User name should be over 2 charaters.',
  numberonly: 'User name should be included an alphabet.',
  charaprob: 'User name is available with English, number only.',
};

export type NameFault = keyof typeof NAME_WARNINGS;

export function nameFault(name: string): NameFault | false {
  if (name.length < 2) return 'short';
  // '12' and '1e3' both count as numbers here; '-5' passes on and fails at its hyphen below.
  if (Number(name) >= 0) return 'numberonly';
  return /[^\w ]/.test(name) || !/[a-z\d]/i.test(name) ? 'charaprob' : false;
}

const RUN = String.raw`[^\s@".<>()[\]\\,;:]+`;
const LOCAL_PART = String.raw`${RUN}(\.${RUN})*|".+"`;
const DOMAIN = String.raw`\[\d{1,3}(\.\d{1,3}){3}\]|([a-zA-Z\d-]+\.)+[a-zA-Z]{2,}`;
const ADDRESS = new RegExp(`^(${LOCAL_PART})@(${DOMAIN})$`);

export const isWellFormedEmail = (text: string) => ADDRESS.test(text);

// What an account may be called, and the address it may have: the same when somebody signs up and later on.

export const nameWarnings = {
  short: 'User name should be over 2 charaters.',
  numberonly: 'User name should be included an alphabet.',
  charaprob: 'User name is available with English, number only.',
};

export type NameFault = keyof typeof nameWarnings;

export function nameFault(name: string): NameFault | false {
  if (name.length < 2) return 'short';
  if (Number(name) >= 0) return 'numberonly';
  return /^[\w ]+$/.test(name) && /[a-z\d]/i.test(name) ? false : 'charaprob';
}

const LOCAL_PART = /[^<>()[\]\\.,;:\s@"]+(\.[^<>()[\]\\.,;:\s@"]+)*|".+"/;
const DOMAIN = /\[\d{1,3}(\.\d{1,3}){3}\]|([a-z\d-]+\.)+[a-z]{2,}/;
const ADDRESS = new RegExp(`^(${LOCAL_PART.source})@(${DOMAIN.source})$`, 'i');

/** Stricter than the cart's test of an address, since this one stays with the account. */
export const isAccountEmail = (text: string) => ADDRESS.test(text);

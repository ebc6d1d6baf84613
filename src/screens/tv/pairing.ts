import { errorCode, type Held, type Shell } from '#platform';
import { type AlertOptions, askOnce, type Messages, tellFailure } from '#ui';
import type { TvDisplays } from './tv-displays';

/** The TV page and the waitlist's setup ask the same questions in their own words. */
export interface PairingWords {
  header: string;
  emptyPin: string;
  wrongPin: string;
  askName: AlertOptions;
  /** The toast for a cancelled question. */
  cancelled?: string;
}

interface Pairing {
  shopkey: string;
  tvs: TvDisplays;
  shell: Shell;
  messages: Messages;
  held: Held;
}

const HANDHELD = /Android|webOS|iPhone|iPad|iPod|BlackBerry|IEMobile|Opera Mini/i;

/** Finds a TV by its QR code or pin, asks for a name, and claims it. */
export async function pairTv(pairing: Pairing, words: PairingWords) {
  const { shell, messages, held } = pairing;
  const canScan = shell.native || HANDHELD.test(globalThis.navigator?.userAgent ?? '');
  const buttons = [...(canScan ? ['QR Code'] : []), 'Pin Code', 'Cancel'];
  const way = await askOnce(held, 'pairing', () => messages.sheet({ header: words.header, buttons }));
  if (!way) return;
  try {
    const connectTVUUID = await (way === 'QR Code' ? loginQRCode(pairing) : loginPinCode(pairing, words));
    if (connectTVUUID) await setNameWithAndroidTV(pairing, words, connectTVUUID);
  } catch (error) {
    if (errorCode(error) === 'functions/resource-exhausted') messages.toast('Too many wrong codes. Please try again in an hour.');
    else if (errorCode(error) === 'functions/failed-precondition')
      messages.toast('This TV is connected to another shop. Disconnect it there first.', { duration: 5000 });
    else tellFailure(messages, 'The TV was not connected.', error);
  }
}

async function loginQRCode({ shell, messages }: Pairing) {
  const code = await shell.scanner.scan('Scan the QR code on the TV');
  if (!code) messages.toast('Scan is canceled.');
  return code?.format === 'QR_CODE' ? code.text : undefined;
}

async function loginPinCode(pairing: Pairing, words: PairingWords) {
  const { shopkey, tvs, messages } = pairing;
  const pincode = await askText(pairing, words, { subHeader: 'Pin Code' }, words.emptyPin);
  if (!pincode) return undefined;
  const uuid = await messages.while(tvs.find(shopkey, pincode));
  if (!uuid) messages.toast(words.wrongPin);
  return uuid;
}

async function setNameWithAndroidTV(pairing: Pairing, words: PairingWords, uuid: string) {
  const { shopkey, tvs, messages } = pairing;
  const name = await askText(pairing, words, { ...words.askName, field: { placeholder: 'name' } }, 'Name is empty.');
  if (name && !(await messages.while(tvs.addAndroidTV(shopkey, uuid, name)))) messages.toast('Shop is not find.');
}

async function askText({ messages, held }: Pairing, words: PairingWords, question: Parameters<Messages['prompt']>[0], ifEmpty: string) {
  const text = await askOnce(held, 'pairing', () => messages.prompt({ ...question, ok: 'Ok', check: typed => !!typed || ifEmpty }));
  if (text === undefined && words.cancelled) messages.toast(words.cancelled);
  return text;
}

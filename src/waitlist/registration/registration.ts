import type { WaitingParty } from '#records';

export const REGIONS = {
  aus: { code: '+61', label: '+61(AUD)', digits: 9, mobile: /^0?4\d{8}$/ },
  kor: { code: '+82', label: '+82(KOR)', digits: 10, mobile: /^0?10\d{8}$/ },
};
export type Region = keyof typeof REGIONS;
export type GuestKind = 'adults' | 'childs' | 'infants';

/** What one guest has entered so far, at the kiosk or on their own phone. The next guest gets a new one. */
export class Registration {
  step = 1;
  /** As typed, with or without the leading 0. */
  digits = '';
  phoneWarning = false;
  /** The terms. */
  isUseAgree = true;
  /** The shop's offers. */
  isUseReceive = true;
  adults = 1;
  childs = 0;
  infants = 0;
  infantChair = false;
  preferenceList: string[] = [];
  /** The entry is being written. */
  loading = false;
  /** The ids of the entries that were asked for, by contact. An answer that never came may have been a yes. */
  readonly entryIds = new Map<string, string>();

  constructor(public ITU_T: Region = 'aus') {}

  get party(): WaitingParty {
    const { adults, childs, infants, preferenceList } = this;
    const contact = this.getITUNumber() + this.digits.replace(/^0/, '');
    return { contact, adults, childs, infants, preferenceList, infantchair: this.infantChair, smsreceive: this.isUseReceive };
  }

  getITUNumber() {
    return REGIONS[this.ITU_T].code;
  }

  validePhoneNumber() {
    return REGIONS[this.ITU_T].mobile.test(this.digits);
  }

  onSelectedNumber(digit: string) {
    if (this.digits.length < REGIONS[this.ITU_T].digits + Number(this.digits.startsWith('0'))) this.digits += digit;
    if (this.validePhoneNumber()) this.phoneWarning = false;
  }

  onSelectedNumberBack() {
    this.digits = this.digits.slice(0, -1);
  }

  onSelectedMinus(counted: GuestKind) {
    this[counted] = Math.max(this[counted] - 1, 0);
  }

  onSelectedPlus(counted: GuestKind) {
    this[counted]++;
  }

  /** What keeps the guest at the present step, if anything. Each page has its own idea of a valid number. */
  complaint(numberIsValid: boolean): string | undefined {
    if (this.step === 2) return this.adults || this.childs ? undefined : 'Please select number of people.';
    if (this.step !== 1) return undefined;
    this.phoneWarning = !numberIsValid;
    if (!numberIsValid) return 'Please enter valid phone number.';
    return this.isUseAgree ? undefined : 'Please check the required field.';
  }
}

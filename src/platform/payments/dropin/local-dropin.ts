/*
 * Plays the payment platform's drop-in inside the page, holding the state to be shown and calling
 * the configuration's callbacks. A payment runs from `pay` to `onSubmit`; the receiver answers
 * through `setStatus`, or through `handleAction`, which opens a challenge whose outcome
 * `answerChallenge` sends to `onAdditionalDetails`. `status` guards the way in, as a payment
 * starts only from 'ready'.
 */
import { moneyText } from '#records';
import {
  type ChallengeOutcome,
  type PaymentAction,
  type PaymentData,
  type PaymentMethod,
  type StoredPaymentMethod,
  testCards,
  UNENCRYPTED,
} from '#records/payment';
import type { Release } from '../../held';
import { TypedCard } from '../test-card/typed-card';
import type { Dropin, DropinConfiguration, DropinOptions } from './dropin';

/**
 * The `id` tells the two kinds apart: a method that has one is a stored card, and a 'scheme'
 * without one is a new card to be typed.
 */
type OfferedMethod = PaymentMethod & Partial<StoredPaymentMethod>;

const WALLET_EMAIL = 'wallet@example.com';

/** A drop-in that needs no internet. It behaves towards the cart as the platform's own does. */
export class LocalDropin implements Dropin {
  status: 'ready' | 'loading' | 'success' = 'ready';
  /** Shown in place of the methods. */
  message = '';
  /** Stored cards first. */
  methods: OfferedMethod[];
  active?: OfferedMethod;
  /** The bank's check, while the customer is asked. */
  challenge?: PaymentAction;
  readonly card = new TypedCard();
  /** Takes it off the screen; there is none unless it is mounted. */
  private erase?: Release;

  constructor(
    readonly configuration: DropinConfiguration,
    readonly options: DropinOptions,
    private readonly show: (dropin: LocalDropin, selector: string) => Release,
  ) {
    const { storedPaymentMethods = [], paymentMethods = [] } = configuration.paymentMethodsResponse;
    this.methods = [...storedPaymentMethods, ...paymentMethods];
    if (options.openFirstPaymentMethod) this.active = this.methods[0];
  }

  get mounted() {
    return !!this.erase;
  }

  get isValid() {
    // A stored card is valid at once, while a new card needs text in each field. This asks only
    // whether they are filled; `pay` runs the card's own check. A wallet does not count as valid
    // here.
    return this.active?.type === 'scheme' && (!!this.active.id || Object.values(this.card.texts).every(Boolean));
  }

  get amount() {
    return moneyText(this.configuration.amount.value / 100);
  }

  mount(selector: string) {
    this.erase = this.show(this, selector);
    this.options.onReady();
  }

  unmount() {
    // Clearing the release afterwards makes `mounted` false and lets a second call pass without
    // effect.
    this.erase?.();
    this.erase = undefined;
  }

  /**
   * Each change of status also ends a challenge, and it empties the message unless the new status
   * brings one.
   */
  setStatus(...[status, shown]: Parameters<Dropin['setStatus']>) {
    this.status = status;
    this.message = shown?.message ?? '';
    this.challenge = undefined;
  }

  handleAction(action: PaymentAction) {
    this.status = 'ready';
    this.challenge = action;
  }

  closeActivePaymentMethod() {
    this.active = undefined;
  }

  pay() {
    const method = this.active;
    if (!method || this.status !== 'ready') return;
    // Only a new card is checked. When the check fails, the status is still 'ready', so the
    // customer can correct the card and press again.
    if (method.type === 'scheme' && !method.id && !this.card.check()) return;

    // Set before `onSubmit`, so that a second press is ignored and a status that the handler sets
    // at once is not overwritten.
    this.status = 'loading';
    this.configuration.onSubmit({ isValid: true, data: { paymentMethod: this.entered(method) } }, this);
    // As with the real wallets, the address comes after the submission.
    const { googlepay, applepay } = this.configuration.paymentMethodsConfiguration;
    const nothing = () => undefined;
    if (method.type === 'googlepay') googlepay.onAuthorized({ email: WALLET_EMAIL });
    if (method.type === 'applepay')
      applepay.onAuthorized(nothing, nothing, { payment: { shippingContact: { emailAddress: WALLET_EMAIL } } });
  }

  /** The wallet's own sheet is closed without paying. */
  cancelWallet() {
    this.configuration.onError({ name: 'CANCEL' });
  }

  answerChallenge(threeDSResult: ChallengeOutcome) {
    if (!this.challenge) return;
    // This clears the challenge as well, so a second answer stops at the test above.
    this.setStatus('loading');
    this.configuration.onAdditionalDetails({ data: { details: { threeDSResult } } }, this);
  }

  remove(stored: OfferedMethod) {
    // Runs only when the receiver confirms the removal; on a refusal the list stays as it was. The
    // first method left becomes active, or none when the list is empty.
    const removed = () => {
      this.methods = this.methods.filter(method => method !== stored);
      this.active = this.methods[0];
    };
    if (stored.id) this.options.onDisableStoredPaymentMethod(stored.id, removed, () => undefined);
  }

  private entered({ type, id }: OfferedMethod): PaymentData['paymentMethod'] {
    if (id) return { type, storedPaymentMethodId: id };
    // A wallet has no typed card, so the number of the authorised test card goes in its place.
    if (type !== 'scheme') return { type, encryptedCardNumber: UNENCRYPTED + testCards.authorised.number };
    const { number, expiry } = this.card;
    return {
      type,
      encryptedCardNumber: UNENCRYPTED + number,
      encryptedExpiryMonth: UNENCRYPTED + expiry.month,
      encryptedExpiryYear: UNENCRYPTED + expiry.year,
    };
  }
}

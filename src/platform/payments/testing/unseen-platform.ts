/*
 * Makes local drop-ins for tests and remembers each one, so that a test can find those now
 * mounted.
 */
import type { Dropin, DropinConfiguration, DropinOptions } from '../dropin/dropin';
import { LocalDropin } from '../dropin/local-dropin';
import type { PaymentPlatform } from '../dropin/payment-platform';

/** The local drop-in without a screen. */
export class UnseenPlatform implements PaymentPlatform {
  private readonly made: LocalDropin[] = [];

  get mounted() {
    return this.made.filter(dropin => dropin.mounted);
  }

  async createDropin(configuration: DropinConfiguration, options: DropinOptions): Promise<Dropin> {
    // The last argument replaces the drawing: it shows nothing, and its remover does nothing.
    const dropin = new LocalDropin(configuration, options, () => () => undefined);
    this.made.push(dropin);
    return dropin;
  }
}

import { type AfterViewInit, Component, inject, Input, type OnDestroy } from '@angular/core';
import { alertCircleOutline } from 'ionicons/icons';
import { GlobalVarService } from '#app';
import { environment, Held, within } from '#platform';
import { type CardEntry, CardGateway, type CardSource } from '#platform/payments';
import { Dialogs, type Inputs, Messages, type Notice, useIcons } from '#ui';
import { UiModule } from '#ui/controls';

useIcons({ alertCircleOutline });

const TURN_MS = 1700;
const PATIENCE_MS = 30_000;
const NO_CONNECTION = 'The card service cannot be reached. Please check your connection.';

export interface CardOpener {
  /** Gives whether the payment succeeded. It dismisses the indicator, and tells of a failure itself. */
  payWithToken(source: CardSource, loading: Notice): Promise<boolean>;
}

/** Takes a card in the gateway's own field and hands its source to the opener. It charges nothing itself. */
@Component({ selector: 'app-stripe', imports: [UiModule], templateUrl: './stripe.component.html', styleUrl: './stripe.component.scss' })
export class StripeComponent implements AfterViewInit, OnDestroy {
  declare readonly opensWith: Inputs<StripeComponent, 'p', 'username'>;

  @Input({ required: true }) p!: CardOpener;
  @Input() username: string | null = null;

  private readonly gv = inject(GlobalVarService);
  private readonly gateway = inject(CardGateway);
  private readonly messages = inject(Messages);
  private readonly dialogs = inject(Dialogs);

  openinfo = false;
  cardfront = true;
  complaint = '';
  readonly gatewayHome = environment.payments.gatewayHome;

  private field?: CardEntry;
  private submitting = false;
  private closed = false;
  private readonly held = new Held();

  get cardback() {
    return !this.cardfront;
  }

  async ngAfterViewInit() {
    this.turnCardAfter(TURN_MS / 2);
    try {
      this.field = await this.gateway.mountCardField('#card-element', message => (this.complaint = message ?? ''));
      if (this.closed) this.field.destroy();
    } catch (error) {
      console.warn('The card field could not be shown.', error);
      this.complaint = NO_CONNECTION;
    }
  }

  ngOnDestroy() {
    this.closed = true;
    this.held.releaseAll();
    this.field?.destroy();
  }

  async submit() {
    if (!this.field || this.submitting) return;
    this.submitting = true;
    const loading = this.messages.loading('Processing..');
    try {
      const { source, error } = await within(PATIENCE_MS, this.field.createSource());
      if (!source) {
        loading.dismiss();
        this.complaint = error?.message ?? '';
      } else if (await this.p.payWithToken(source, loading)) await this.close();
    } catch (error) {
      console.warn('The card was not saved.', error);
      loading.dismiss();
      this.complaint = NO_CONNECTION;
    } finally {
      this.submitting = false;
    }
  }

  openPolicy(query = '') {
    this.gv.openWindow(environment.policyAddress + query);
  }

  close() {
    return this.dialogs.close(this);
  }

  private turnCardAfter(ms: number) {
    this.held.after('turn', ms, () => {
      this.cardfront = !this.cardfront;
      this.turnCardAfter(TURN_MS);
    });
  }
}

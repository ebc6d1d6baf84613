import { Component, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import type { Vote } from './vote';

@Component({
  selector: 'app-vote-box',
  imports: [IonButton, IonIcon],
  styleUrl: './vote-box.component.scss',
  template: `
    @let state = vote();
    <button (click)="state.whatisWannaOrder()">
      Vote] Wish to order via App <ion-icon aria-hidden="true" name="help-circle-outline" />
    </button>
    <ion-button [color]="state.iVoted ? 'danger' : 'dark'" [class.active]="state.iVoted" (click)="state.wannaOrderVote()">
      <ion-icon slot="start" [name]="state.iVoted ? 'checkmark-circle' : 'archive'" [attr.aria-label]="state.iVoted ? 'Voted' : 'Vote'" />
      +{{ state.wannaOrderHere }}
    </ion-button>
    @if (state.votetooltip) {
      <span role="status">High vote number helps to organize faster.</span>
    }
  `,
})
export class VoteBoxComponent {
  readonly vote = input.required<Vote>();
}

/*
 * Draws one tool as a button and disables it when the rights do not allow its use. The tool's name
 * and the rights passed in decide both the disabled state and the lock sign. Pressing is left to
 * the parent, as nothing here calls the tool's `open`.
 */
import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { lockClosed, lockOpenOutline } from 'ionicons/icons';
import { accessTo, type ToolRights } from '#app';
import { useIcons } from '#ui';
import type { BusinessTool } from './tools';

// The template picks the lock signs by name, so they must be registered; a tool's own icon arrives
// as data.
useIcons({ lockClosed, lockOpenOutline });

/** A tile of the business panel. What is put inside stands under its label. */
@Component({
  selector: 'button[appTool]',
  imports: [IonIcon],
  template: `
    <ion-icon class="sign" [icon]="appTool().icon" [color]="appTool().color" aria-hidden="true" />
    @if (!appTool().iconOnly) {
      <span class="label">{{ appTool().label }} <ng-content /></span>
    }
    @if (access.lock; as lock) {
      <ion-icon class="corner" [class]="lock" [name]="lock === 'closed' ? 'lock-closed' : 'lock-open-outline'" aria-hidden="true" />
    }
    @if (appTool().beta) {
      <span class="corner beta">beta</span>
    }
  `,
  styleUrl: './tool-button.component.scss',
  host: {
    '[disabled]': '!access.usable',
    '[class.icon-only]': 'appTool().iconOnly',
    '[attr.aria-label]': 'appTool().iconOnly ? appTool().label : null',
  },
})
export class ToolButtonComponent {
  readonly appTool = input.required<BusinessTool>();
  readonly rights = input.required<ToolRights>();

  /**
   * Worked out anew at each read, so a change of tool or rights shows at the next check.
   */
  get access() {
    return accessTo(this.appTool().name, this.rights());
  }
}

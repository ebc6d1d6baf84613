import { Component, inject, type OnInit } from '@angular/core';
import { GlobalVarService } from '#app';
import { Database, Shell } from '#platform';
import { shopPath } from '#records';
import { Messages, tellFailure } from '#ui';
import { UiModule } from '#ui/controls';

/** A piece of the board under the shop's letterhead, laid out for the browser's own print command. */
@Component({
  selector: 'app-printpreview',
  imports: [UiModule],
  templateUrl: './printpreview.page.html',
  styleUrl: './printpreview.page.scss',
})
export class PrintpreviewPage implements OnInit {
  private readonly db = inject(Database);
  private readonly shell = inject(Shell);
  private readonly messages = inject(Messages);
  private readonly printpage = inject(GlobalVarService).printpage;

  readonly shopkey = this.printpage?.shopkey;
  /** Markup, as it stood when the page was opened. */
  readonly content = this.printpage && withoutControls(this.printpage.content);
  readonly now = new Date();
  shopname?: string;
  shopcontact?: string | null;
  shopaddr?: string | null;
  shopabn: string | number | null = null;

  ngOnInit() {
    if (this.shopkey) this.readShop(this.shopkey).catch(error => tellFailure(this.messages, 'The letterhead could not be read.', error));
  }

  private async readShop(shopkey: string) {
    const shop = await this.db.get(shopPath(shopkey));
    this.shopname = shop?.name;
    this.shopcontact = shop?.contact;
    this.shopaddr = shop?.address;
    this.shopabn = shop?.abn || null;
  }

  /** The shell has no print command of its own. */
  print() {
    if (this.shell.native) this.printReceipt();
  }

  printReceipt() {
    window.print();
  }
}

/** Sanitising would leave a control's label behind as plain text. */
function withoutControls(content: HTMLElement) {
  const copy = new DOMParser().parseFromString(content.innerHTML, 'text/html').body;
  for (const control of Array.from(copy.querySelectorAll('ion-button, .tool, app-action-bar'))) control.remove();
  for (const contact of Array.from(copy.querySelectorAll('.contact'))) contact.before(document.createElement('br'));
  return copy.innerHTML;
}

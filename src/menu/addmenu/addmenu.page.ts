import { Component, ElementRef, inject, type OnDestroy, type OnInit, ViewChild, ViewEncapsulation } from '@angular/core';
import { Dialogs, type Inputs } from '#ui';
import { UiModule } from '#ui/controls';
import { Basics } from './basics/basics';
import { BasicsComponent } from './basics/basics.component';
import { DeveloperToolsComponent } from './developer/developer-tools.component';
import { newItem } from './draft';
import { Editing } from './editing';
import { EditorInputs, type EditorResult } from './editor-inputs';
import { EditorShop } from './editor-shop';
import './icons';
import { Images } from './images/images';
import { KitchenComponent } from './labels/kitchen.component';
import { LabelsComponent } from './labels/labels.component';
import { Choices } from './options/choices';
import { OptionSets } from './options/option-sets';
import { OptionsComponent } from './options/options.component';
import { PriceComponent } from './price/price.component';
import { Saving } from './saving';

/** Creates or changes one menu item. It works on the opener's own object, and puts it back unless it is saved. */
@Component({
  selector: 'app-addmenu',
  imports: [UiModule, BasicsComponent, PriceComponent, OptionsComponent, LabelsComponent, KitchenComponent, DeveloperToolsComponent],
  providers: [EditorShop, Editing],
  templateUrl: './addmenu.page.html',
  styleUrl: './addmenu.page.scss',
  // Its styles hold the rows, fields and chips that all its sections share.
  encapsulation: ViewEncapsulation.None,
})
export class AddmenuPage extends EditorInputs implements OnInit, OnDestroy {
  declare readonly opensWith: Inputs<AddmenuPage, 'key', keyof EditorInputs>;
  declare readonly closesWith: EditorResult;

  private readonly dialogs = inject(Dialogs);

  readonly shop = inject(EditorShop);
  readonly editing = inject(Editing);
  readonly basics = new Basics();
  readonly images = new Images();
  readonly optionSets = new OptionSets(position => this.optionAt(position));
  readonly choices = new Choices(this.optionSets);
  readonly saving = new Saving(this.basics, this.images, this.optionSets);

  entered = false;
  /** The stored item is on its way, and the form shows the opener's copy. */
  reading = false;
  /** Settles when all that is read at the opening has come, or failed. */
  loaded: Promise<unknown> = Promise.resolve();

  @ViewChild('form') private form?: ElementRef<HTMLElement>;

  ngOnInit() {
    const { menu, key, menus, menulist, categories, orderedCategories, POSTYPE, market, plateitem, plateitemList, commonOptions } = this;
    const { shop, editing } = this;
    editing.leave = result => void this.dialogs.leave(this, '/home', result);
    Object.assign(shop, { key, menus, menulist, categories, orderedCategories, POSTYPE, market, plateitem, plateitemList, commonOptions });
    shop.categoryTags = categories ?? [];
    editing.menukey = this.menukey || menu?.id;
    editing.startFrom(menu ?? newItem(shop));
    this.reading = !!editing.menukey;
    const item = editing.menukey && editing.takeStoredItem().then(() => (this.reading = false));
    this.loaded = Promise.all([item, shop.read()]);
  }

  ionViewDidEnter() {
    this.entered = true;
  }

  ngOnDestroy() {
    this.editing.end();
  }

  private optionAt(position: number) {
    return this.form?.nativeElement.querySelectorAll('app-option-set')[position];
  }
}

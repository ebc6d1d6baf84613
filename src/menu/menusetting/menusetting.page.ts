import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, type Doc, Held } from '#platform';
import { categoriesOf, type MenuCategory, type MenuItem, menuPath, type OptionChoice, type OptionSet, shopPath, slugOf } from '#records';
import { type AlertOptions, type FormField, Messages } from '#ui';
import { UiModule } from '#ui/controls';
import { ItemRowsComponent } from './item-rows.component';

/** The whole menu of the user's shop on one grid. Its dialogs show values and store nothing. */
@Component({
  selector: 'app-menusetting',
  imports: [UiModule, ItemRowsComponent],
  templateUrl: './menusetting.page.html',
  styleUrl: './menusetting.page.scss',
})
export class MenusettingPage implements OnInit, OnDestroy {
  readonly gv = inject(GlobalVarService);
  private readonly db = inject(Database);
  private readonly authdata = inject(AuthDataService);
  private readonly navCtrl = inject(NavController);
  private readonly messages = inject(Messages);

  /** Undefined until both the categories and the items are here. */
  sections?: { name: string; items: Doc<MenuItem>[] }[];
  failed = false;
  private categories?: MenuCategory[];
  private items?: Doc<MenuItem>[];
  private readonly held = new Held();

  async ngOnInit() {
    const user = await this.held.latest('user', this.authdata.knownUser());
    if (user?.shopkey) this.initMenu();
    else await this.navCtrl.navigateRoot('/home');
  }

  ngOnDestroy() {
    this.held.releaseAll();
  }

  initMenu() {
    const shopkey = this.gv.user?.shopkey;
    this.failed = !shopkey;
    if (!shopkey) return;
    const error = (error: Error) => {
      console.warn('The menu overview lost its data.', error);
      this.failed = true;
    };
    this.held.open('shop', () =>
      this.db.watchDoc(shopPath(shopkey), { next: data => this.arrange(categoriesOf(data ?? {}), this.items), error }),
    );
    this.held.open('menu', () =>
      this.db.watch({ collection: menuPath(shopkey) }, { next: ({ docs }) => this.arrange(this.categories, docs), error }),
    );
  }

  back() {
    return this.navCtrl.navigateBack('/home');
  }

  editMenuText(item: MenuItem) {
    return this.show({ header: 'Edit Menu', message: 'Menu & Description', cssClass: 'wide textarea_size3' }, [
      { value: item.name, placeholder: 'Menu Name (required)' },
      { value: item.shortinfo, placeholder: 'Menu Description', type: 'textarea' },
    ]);
  }

  editMenuPrice(item: MenuItem) {
    return this.show({ header: 'Edit Menu Prices', subHeader: item.name, message: 'Takeaway* / Dinein / Delivery' }, [
      { value: item.price_pickup, placeholder: 'Takeaway Price (required)' },
      { value: item.price_dinein, placeholder: 'Dinein Price' },
      { value: item.price_delivery, placeholder: 'Delivery Price' },
    ]);
  }

  editOptionText(set: OptionSet, index: number) {
    return this.show({ header: `Edit Option ${index + 1}`, message: 'Option Name & Choices' }, [
      { value: set.name, placeholder: 'Option Name' },
      ...set.items.map((choice, at) => ({ value: choice.name, placeholder: `Choice ${at + 1} (required)` })),
    ]);
  }

  editChoice(choice: OptionChoice) {
    return this.show({ header: 'Edit Choice', message: 'Choice Name* / Takeaway* / Dinein / Delivery' }, [
      { value: choice.name, placeholder: 'Option Name' },
      { value: choice.addtionalcost, placeholder: 'Takeaway Price' },
      { value: choice.addtionalcost_dinein || choice.addtionalcost, placeholder: 'Dinein Price' },
      { value: choice.addtionalcost_deliver || choice.addtionalcost, placeholder: 'Delivery Price' },
    ]);
  }

  private async show(texts: AlertOptions, fields: FormField[]) {
    await this.messages.form({ cssClass: 'wide', ...texts, fields: Object.fromEntries(fields.entries()), buttons: ['Cancel', 'Confirm'] });
  }

  /** A category without a slug matches every item. */
  private arrange(categories?: MenuCategory[], items?: Doc<MenuItem>[]) {
    [this.categories, this.items] = [categories, items];
    if (!categories || !items) return;
    this.sections = categories.map(({ name, slug }) => ({
      name,
      items: items.filter(({ data }) => !slug || slugOf(data.category_slug) === slugOf(slug)),
    }));
  }
}

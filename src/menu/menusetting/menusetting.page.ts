/*
 * Shows the items of the user's shop grouped by category and keeps them current. Once the user is
 * known, two live watches start, one on the shop for its categories and one on its menu. Each
 * hands its news, with the last known value of the other, to one method that rebuilds the
 * sections. Both watches belong to `held` and end with the page.
 */
import { Component, inject, type OnDestroy, type OnInit } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { AuthDataService, GlobalVarService } from '#app';
import { Database, type Doc, Held } from '#platform';
import { categoriesOf, type MenuCategory, type MenuItem, menuPath, shopPath, slugOf } from '#records';
import { UiModule } from '#ui/controls';
import { ItemDialogs } from './item-dialogs';
import { ItemRowsComponent } from './item-rows.component';

/** The whole menu of the user's shop on one grid. */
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
  /**
   * Created in a field because ItemDialogs injects Messages itself, which works only in an
   * injection context.
   */
  readonly dialogs = new ItemDialogs();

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
    // Shared by both watches. It only raises the flag, so sections that were already built stay as
    // they are.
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

  /** A category without a slug matches every item. */
  private arrange(categories?: MenuCategory[], items?: Doc<MenuItem>[]) {
    // Both values are kept before the check, since either watch may answer first: categories that
    // arrive alone wait here until the items come.
    [this.categories, this.items] = [categories, items];
    if (!categories || !items) return;
    // Both slugs go through slugOf, so differences in spelling do not part an item from its
    // category. An item that matches no category is left out.
    this.sections = categories.map(({ name, slug }) => ({
      name,
      items: items.filter(({ data }) => !slug || slugOf(data.category_slug) === slugOf(slug)),
    }));
  }
}

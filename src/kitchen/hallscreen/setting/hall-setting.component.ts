import { ChangeDetectionStrategy, Component, computed, inject, input, model, output, signal } from '@angular/core';
import type { ListedItem } from '#menu/listing';
import { type HallCategory, type HallTable, type OrdertypeChoice, type Shop, tableLabel } from '#records';
import { hallTablesOf } from '#records/layout';
import { Messages } from '#ui';
import { UiModule } from '#ui/controls';

/** The panel's own copy: new orders and changes of the shop leave it alone. */
export interface EditedSetting {
  hallOrdertype: OrdertypeChoice[];
  hallShopCate: HallCategory[];
  hallTableSet: HallTable[];
}

type Section = 'Category' | 'Menu' | 'Table';

/** "Hall Screen Setting": the order types, categories and tables that this device lists. */
@Component({
  selector: 'app-hall-setting',
  imports: [UiModule],
  templateUrl: './hall-setting.component.html',
  styleUrl: './hall-setting.component.scss',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class HallSettingComponent {
  readonly setting = model.required<EditedSetting>();
  readonly shop = input.required<Shop | undefined>();
  readonly menus = input.required<ListedItem[]>();
  readonly menuTapped = output<ListedItem>();
  readonly saved = output();
  readonly cancelled = output();

  readonly folded = signal<Partial<Record<Section, boolean>>>({});
  readonly mustHallScreenMenus = computed(() => this.menus().filter(item => item.mustHallScreen));
  readonly hasPriority = computed(() => this.setting().hallShopCate.some(({ priority }) => priority));
  readonly noGridset = computed(() => !this.shop()?.gridSet?.length);
  readonly hasTables = computed(
    () => this.shop()?.POSTYPE === 'table' && this.setting().hallOrdertype.some(({ type, selected }) => type === 'dinein' && selected),
  );
  readonly typeNames = { pickup: 'Takeaway', dinein: 'Dinein', delivery: 'Delivery' };
  readonly tableLabel = tableLabel;
  private readonly messages = inject(Messages);

  fold(section: Section) {
    this.folded.update(folded => ({ ...folded, [section]: !folded[section] }));
  }

  toggleOrdertype(choice: OrdertypeChoice) {
    this.change('hallOrdertype', choice, { selected: !choice.selected });
  }

  /** A tap on the name, unlike one on its box, brings dine-in back with all its tables. */
  clickOrdertype(choice: OrdertypeChoice) {
    if (choice.type === 'dinein' && !choice.selected) this.resetTableSet();
    this.toggleOrdertype(choice);
  }

  catSetCheckboxChange(selected: boolean, category: HallCategory) {
    this.change('hallShopCate', category, { selected, priority: false });
  }

  /** Off, shown, shown first, and off again. */
  hallCatSetToggler(category: HallCategory) {
    const { selected, priority } = category;
    this.change('hallShopCate', category, { selected: !priority, priority: selected && !priority });
  }

  toggleTable(table: HallTable) {
    this.change('hallTableSet', table, { hallon: table.hallon === false });
  }

  resetTableSet() {
    if (this.noGridset()) this.messages.toast('Please set and save grid tables first at order management screen');
    else this.setting.update(setting => ({ ...setting, hallTableSet: hallTablesOf(this.shop()?.gridSet ?? []) }));
  }

  private change<List extends keyof EditedSetting>(list: List, entry: EditedSetting[List][number], fields: Partial<typeof entry>) {
    this.setting.update(setting => ({ ...setting, [list]: setting[list].map(old => (old === entry ? { ...old, ...fields } : old)) }));
  }
}

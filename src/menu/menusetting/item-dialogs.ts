/*
 * Opens form dialogs filled with the texts and prices of an item, an option set or a choice. Each
 * public method builds a title and a list of fields and hands both to one private method, which
 * shows the form and discards the answer.
 */
import { inject } from '@angular/core';
import type { MenuItem, OptionChoice, OptionSet } from '#records';
import { type AlertOptions, type FormField, Messages } from '#ui';

/** Show an item's texts and prices in full. They store nothing. */
export class ItemDialogs {
  /**
   * Injected in a field, so an ItemDialogs must be created in an injection context, such as
   * another field's initializer.
   */
  private readonly messages = inject(Messages);

  editMenuText(item: MenuItem) {
    // Repeats `wide` because this cssClass replaces the default of `show` instead of adding to it.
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

  /**
   * `index` counts from 0, the headings from 1: index 0 reads "Edit Option 1".
   */
  editOptionText(set: OptionSet, index: number) {
    return this.show({ header: `Edit Option ${index + 1}`, message: 'Option Name & Choices' }, [
      { value: set.name, placeholder: 'Option Name' },
      ...set.items.map((choice, at) => ({ value: choice.name, placeholder: `Choice ${at + 1} (required)` })),
    ]);
  }

  /**
   * A dine-in or delivery cost of 0 or none shows the takeaway cost: 6 and 0 appear as 6 and 6.
   */
  editChoice(choice: OptionChoice) {
    return this.show({ header: 'Edit Choice', message: 'Choice Name* / Takeaway* / Dinein / Delivery' }, [
      { value: choice.name, placeholder: 'Option Name' },
      { value: choice.addtionalcost, placeholder: 'Takeaway Price' },
      { value: choice.addtionalcost_dinein || choice.addtionalcost, placeholder: 'Dinein Price' },
      { value: choice.addtionalcost_deliver || choice.addtionalcost, placeholder: 'Delivery Price' },
    ]);
  }

  /**
   * The array becomes a record keyed by position, "0", "1" and so on, which keeps the fields in
   * the order given.
   */
  private async show(texts: AlertOptions, fields: FormField[]) {
    await this.messages.form({ cssClass: 'wide', ...texts, fields: Object.fromEntries(fields.entries()), buttons: ['Cancel', 'Confirm'] });
  }
}

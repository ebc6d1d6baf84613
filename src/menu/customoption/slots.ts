import type { CustomOption, Order } from '#records';

/** `quantity` is how often it was tapped in keep-open mode; it is never stored. */
export type CountedOption = CustomOption & { quantity?: number };
export type Slot = CountedOption | null;

export interface CustomOptionResult {
  globalOptions: Slot[];
  /** The option that was tapped in apply-and-close mode. */
  option?: CustomOption;
  /** "Apply" in keep-open mode: the slots carry their counts. */
  keepopen?: true;
  order?: Order;
}

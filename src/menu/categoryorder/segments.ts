/**
 * Gives each segment its title, in the order of the array, with flags for developers. The type
 * keeps unknown values out of the array, but a value that has no entry raises no type error.
 */
export type Segment = 'ordering' | 'name' | 'visible' | 'adjustable' | 'limittime' | 'alert' | 'happyhour';

/** `column` heads the controls in the list. */
export const segments: { value: Segment; title: string; column?: string; developers?: true }[] = [
  { value: 'ordering', title: 'Order/Group', column: 'Ordering' },
  { value: 'name', title: 'Name/Desc' },
  { value: 'visible', title: 'Visibility', column: 'Visibility' },
  { value: 'adjustable', title: 'Adjustable', developers: true },
  { value: 'limittime', title: 'Limited time', column: 'Limit Time' },
  { value: 'alert', title: 'Alert', column: 'Alert' },
  { value: 'happyhour', title: 'Happy hour', developers: true },
];

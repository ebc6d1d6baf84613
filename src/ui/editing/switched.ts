/** The change event of a toggle or a tick box. */
export interface Switched {
  detail: { checked: boolean };
  target: { checked?: boolean };
}

export const isOn = (event: Switched) => !!event.detail.checked;

/** The control has moved already, and its binding cannot bring it back: the value behind it never changed. */
export function switchBack(event: Switched) {
  event.target.checked = !isOn(event);
}

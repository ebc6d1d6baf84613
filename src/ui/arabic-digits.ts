const ARABIC = /[\u0660-\u0669\u06f0-\u06f9]/g;

/** Phones in Arabic or Persian have digits of their own on the number pad, and no phone number, code or amount with those is taken. */
export function readArabicDigits() {
  const read = ({ target }: Event) => {
    if (!(target instanceof HTMLInputElement) || (target.type !== 'tel' && !target.inputMode)) return;
    const { value, selectionStart } = target;
    if (value.search(ARABIC) < 0) return;
    target.value = value.replace(ARABIC, digit => String(digit.charCodeAt(0) & 15));
    // A field for an e-mail address has none.
    if (selectionStart !== null) target.setSelectionRange(selectionStart, selectionStart);
  };
  // Before the field's own listeners.
  addEventListener('input', read, { capture: true });
}

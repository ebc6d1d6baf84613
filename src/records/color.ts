/** Whether text on a colour ("#1d5fc4" or "rgb(29, 95, 196)") must be white. On what is no colour it stays dark. */
export function getTextColorLight(color: string | null | undefined): boolean {
  const text = color ?? '';
  const parts = text.includes('#') ? text.match(/[\da-f]{2}/gi)?.map(pair => parseInt(pair, 16)) : text.match(/\d+/g)?.map(Number);
  const [red, green, blue] = parts ?? [];
  // The luma of ITU-R BT.709, in ten-thousandths so that a grey of 128 is exactly 128.
  return 2126 * red + 7152 * green + 722 * blue < 1_280_000;
}

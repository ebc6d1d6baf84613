/**
 * Animates a copy of an item's picture from its card to the cart, purely for show: when the host,
 * the picture or the cart is not in the page, nothing happens.
 */
const FLIGHT = { duration: 500, easing: 'cubic-bezier(.53,-0.21,.26,.3)' };

/** A copy of the card's picture flies to the end of the cart, where the two panels stand side by side. */
export function makeFlyobject(host: HTMLElement | undefined, itemId: string) {
  const picture = host?.querySelector(`[data-item="${CSS.escape(itemId)}"] figure`);
  const cart = host?.querySelector('.cart-lines');
  if (!host || !picture || !cart) return;
  const from = picture.getBoundingClientRect();
  const { left, bottom } = cart.getBoundingClientRect();
  // The cart has to begin right of the picture.
  if (left < from.right) return;

  // Keeps the target on screen: with a cart bottom of 900, a window height of 800 and a picture
  // 200 high, `top` is 700.
  const top = Math.min(bottom, innerHeight) - from.height / 2;
  const flyobject = Object.assign(document.createElement('div'), { className: 'sv-tile flyobject' });
  flyobject.style.cssText = `position: fixed; z-index: 20; width: ${from.width}px; min-height: 0; pointer-events: none`;
  flyobject.append(picture.cloneNode(true));
  host.append(flyobject);
  // The middle step holds full opacity for two thirds of the flight, so the copy fades only in the
  // last third.
  const path = [
    { top: `${from.top}px`, left: `${from.left}px`, transform: 'rotate(0) scale(1)' },
    { opacity: 1, offset: 2 / 3 },
    { top: `${top}px`, left: `${left + 10}px`, transform: `rotate(${from.top > top ? -15 : 15}deg) scale(0.5)`, opacity: 0 },
  ];
  flyobject.animate(path, FLIGHT).onfinish = () => flyobject.remove();
}

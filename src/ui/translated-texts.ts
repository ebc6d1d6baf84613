/**
 * A phone that translates the page puts a node of its own in the place of each text, and what changes later only reached the text that has
 * gone: a guest took a dish off his cart, and the cart showed that dish and hid another. So a text that changes comes back, to be translated
 * anew.
 */
export function keepTranslatedTextsCurrent() {
  const translations = new WeakMap<Node, ChildNode>();
  const observer = new MutationObserver(records => {
    const added = new Set<Node | null>(records.flatMap(({ addedNodes }) => [...addedNodes]));
    for (const { type, target, removedNodes, previousSibling, nextSibling } of records) {
      if (type === 'characterData' && !target.isConnected) translations.get(target)?.replaceWith(target);
      for (const text of removedNodes) {
        const inItsPlace = previousSibling ? previousSibling.nextSibling : target.firstChild;
        const translation = [inItsPlace, previousSibling, nextSibling].find(node => added.has(node));
        if (text.nodeType !== Node.TEXT_NODE || !translation) continue;
        translations.set(text, translation as ChildNode);
        observer.observe(text, { characterData: true });
      }
    }
  });
  observer.observe(document.body, { childList: true, subtree: true });
}

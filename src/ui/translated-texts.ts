/**
 * A phone that translates the page puts an element in the place of each text, and what changes later only reached the text that has gone: a
 * guest took a dish off his cart, and the cart showed that dish and hid another. So a text that changes comes back, to be translated anew.
 */
export function keepTranslatedTextsCurrent() {
  const translations = new WeakMap<Node, ChildNode>();
  const observer = new MutationObserver(records => {
    for (const { type, target, removedNodes, addedNodes, previousSibling, nextSibling } of records) {
      if (type === 'characterData' && !target.isConnected) translations.get(target)?.replaceWith(target);
      const translation = [addedNodes[0], previousSibling, nextSibling].find(node => node?.nodeName === 'FONT');
      if (!translation) continue;
      for (const text of removedNodes) {
        if (text.nodeType !== Node.TEXT_NODE) continue;
        translations.set(text, translation as ChildNode);
        observer.observe(text, { characterData: true });
      }
    }
  });
  observer.observe(document.body, { childList: true, subtree: true });
}

/**
 * Where a layer of its own belongs that is about `node`: the nearest dialog around it, through shadow roots, else the
 * page's body. What lies outside of a modal dialog is inert, or loses the focus at once.
 */
export function layerHost(node: Element): HTMLElement {
  const dialog = node.closest<HTMLElement>("dialog, [role=dialog]");
  if (dialog) return dialog;
  const root = node.getRootNode();
  return root instanceof ShadowRoot ? layerHost(root.host) : node.ownerDocument.body;
}

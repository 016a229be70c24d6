/** Finds controls across shadow roots. */
import { layerHost } from "#base/layers";
import type { ControlElement } from "./control-element.ts";

const tags = (names: string) =>
  names
    .trim()
    .replace(/(\S+)\s*/g, "qz5mc-$1,")
    .slice(0, -1);

export const containerSelector = tags(`
  responsive-container components-container border-picker form-control data-grid tab-control container section
  responsive-grid accordion repeater-control ul-list faceted-filter facet-multi action-bar iframe-control
  pagination`);

export const controlSelector = tags(`
  border-line-picker check-box color-select date font image-button image-control label link multi-select
  simple-list radio-group select-box text-area text-box button toggle-control toggle-switch type-ahead
  components-list combo-box upload user-control facet-filtering-check-box action-bar-button omni-alignment
  richtext-editor row-actions component-with-icon chip-menu`);

export const isControl = (node: unknown): node is ControlElement =>
  node instanceof HTMLElement && "qz5SingletonSendMessageHelper" in node;

/** The control whose shadow tree holds the node. */
export function getHostControl(node: Node): ControlElement | undefined {
  const root = node.getRootNode();
  return root instanceof ShadowRoot && isControl(root.host) ? root.host : undefined;
}

/** The form, dialog or panel that the node stands in: the frame of its popups and tooltips. */
export function getTopContainer(node: Node): ControlElement | undefined {
  let control = isControl(node) ? node : getHostControl(node);
  while (control && !control.isTopContainer) control = getHostControl(control);
  return control;
}

/** Where a layer belongs that a form opens beside itself, such as a dialog: outside of the form's own dialog. */
export const getLayerHost = (node: Element): HTMLElement => layerHost(getTopContainer(node) ?? node);

/** All controls below `control`, each before its own children. */
export function* descendantControls(control: ControlElement): Generator<ControlElement> {
  for (const element of control.shadowRoot.querySelectorAll("*")) {
    if (!isControl(element)) continue;
    yield element;
    yield* descendantControls(element);
  }
}

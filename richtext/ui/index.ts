export { BasePlugin } from "./base-plugin.ts";
export { ContextMenu, type ContextMenuOptions } from "./context-menu.ts";
export { ElementResizer, type ElementResizerOptions } from "./element-resizer.ts";
export {
  actAsButton,
  createBreakElement,
  createButtonElement,
  createCodeElement,
  createDivElement,
  createInputElement,
  createLabelElement,
  createLinkElement,
  createParagraphElement,
  createPreElement,
  createRuleElement,
  createSelectElement,
  createSpanElement,
  createTaggedElement,
  createTextareaElement,
  createToolbarButton,
  setButtonActive,
  type ToolbarButtonOptions,
} from "./elements.ts";
export type { ContextMenuItem } from "./menu-items.ts";
export { EditorPopup, type EditorPopupOptions } from "./popup.ts";
export { closeIcon, type PopupFooterButton } from "./popup-frame.ts";
export type { PopupItem, PopupValue } from "./popup-items.ts";
export { ToolbarDividerPlugin, ToolbarPlugin } from "./toolbar.ts";

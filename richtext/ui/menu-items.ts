import { createButtonElement, createDivElement, createSpanElement } from "./elements.ts";

export interface ContextMenuItem {
  type?: "button" | "divider" | "group" | "custom" | "checkbox" | "radio";
  label?: string;
  /** The tooltip, and the text if there is no label. */
  title?: string;
  /** SVG markup or a symbol. */
  icon?: string;
  iconPosition?: "left" | "right";
  /** Only shown; the menu binds no key. */
  hotkey?: string;
  /** The key for `updateButtonState`. */
  action?: string;
  className?: string;
  variant?: "danger" | "success" | "warning";
  checked?: boolean;
  /** A function is asked once, when the item is built. */
  disabled?: boolean | (() => boolean);
  /** Gets the element that the menu is shown for; in a submenu that is the item which opened it. */
  onClick?: (element: HTMLElement) => void;
  closeOnClick?: boolean;
  /** The submenu of an item, or the items of a group. */
  subMenu?: ContextMenuItem[];
  groupTitle?: string;
  /** The content of a custom entry. A text is taken as markup, unsanitized. */
  customHTML?: string | HTMLElement;
}

export interface MenuBehavior {
  isHorizontal: boolean;
  onChoose(item: ContextMenuItem, button: HTMLButtonElement): void;
  onCreate(item: ContextMenuItem, button: HTMLButtonElement): void;
}

export function createMenuEntry(item: ContextMenuItem, behavior: MenuBehavior): HTMLElement {
  if (item.type === "divider") {
    const divider = createDivElement(behavior.isHorizontal ? "menu-divider horizontal" : "menu-divider");
    return Object.assign(divider, { role: "separator" });
  }
  if (item.type === "group" && item.groupTitle) {
    const group = Object.assign(createDivElement("menu-group"), {
      role: "group",
      ariaLabel: item.groupTitle,
    });
    group.append(createDivElement("menu-group-title", item.groupTitle));
    group.append(...(item.subMenu ?? []).map((member) => createMenuEntry(member, behavior)));
    return group;
  }
  if (item.type === "custom" && item.customHTML) {
    const custom = createDivElement("menu-custom");
    if (typeof item.customHTML === "string") custom.innerHTML = item.customHTML;
    else custom.append(item.customHTML);
    return custom;
  }
  return createMenuItem(item, behavior);
}

export function isDisabled({ disabled }: Pick<ContextMenuItem, "disabled">): boolean {
  return typeof disabled === "function" ? disabled() : Boolean(disabled);
}

function createMenuItem(item: ContextMenuItem, behavior: MenuBehavior): HTMLElement {
  const { type = "button", title = "", label = title } = item;
  const button = createButtonElement("", (event) => {
    event.preventDefault();
    event.stopPropagation();
    behavior.onChoose(item, button);
  });
  const isCheckable = type === "checkbox" || type === "radio";
  button.className = `menu-item ${item.className ?? ""}`.trim();
  Object.assign(button, {
    title,
    disabled: isDisabled(item),
    role: isCheckable ? `menuitem${type}` : "menuitem",
  });
  Object.assign(button.dataset, { action: item.action ?? "", type: item.variant ?? type });
  if (isCheckable) button.ariaChecked = String(Boolean(item.checked));
  if (isCheckable && item.checked) button.dataset.checked = "true";
  if (item.subMenu) button.ariaHasPopup = "menu";

  const decoration = (className: string, text?: string) =>
    Object.assign(createSpanElement(className, text), { ariaHidden: "true" });
  const icon = item.icon && Object.assign(decoration("menu-icon"), { innerHTML: item.icon });
  const text = label && createSpanElement("menu-label", label);
  const parts = [
    isCheckable && decoration(`menu-${type}`),
    ...(item.iconPosition === "right" ? [text, icon] : [icon, text]),
    item.hotkey && decoration("menu-hotkey", item.hotkey),
    item.subMenu && decoration("menu-submenu-indicator", "▶"),
  ];
  for (const part of parts) if (part) button.append(part);
  behavior.onCreate(item, button);
  return button;
}

import { paletteRule } from "#base/palette";
import { createSheet } from "#base/styles";
import styles from "./menu.css?inline";

export const menuHostTag = "qv-grid-menu";

const styleSheet = createSheet(paletteRule(".dropdownMenu") + styles);

/** Holds a menu's list outside of the modeler, where nothing clips it and the page stacks it. */
export class HtMenu extends HTMLElement {
  readonly container = document.createElement("section");

  constructor() {
    super();
    const root = this.attachShadow({ mode: "open" });
    root.adoptedStyleSheets = [styleSheet];
    Object.assign(this.container, { className: "dropdownMenu", role: "menu", tabIndex: -1, hidden: true });
    root.append(this.container);
  }
}

/** The list box of the host with these classes. A host is made on first need, and shared by all modelers. */
export function createContainer(classes: string): HTMLElement {
  const className = `dgMenu ${classes}`;
  const host =
    [...document.querySelectorAll<HtMenu>(menuHostTag)].find((element) => element.className === className) ??
    document.body.appendChild(Object.assign(document.createElement(menuHostTag) as HtMenu, { className }));
  return host.container;
}

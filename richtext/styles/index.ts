import { selectColoredElements } from "./colored-elements.ts";
import content from "./content.css?inline";
import menu from "./menu.css?inline";
import popup from "./popup.css?inline";
import reset from "./reset.css?inline";
import theme from "./theme.css?inline";
import utilities from "./utilities.css?inline";

export { default as notificationStyles } from "./notifications.css?inline";
export { adoptedStylesOf, adoptStyles, markStyleScope } from "./scoped-styles.ts";
export { default as toolbarStyles } from "./toolbar.css?inline";

/** What every editor needs, in the order of the cascade. */
export const baseStyles = [selectColoredElements(theme), reset, utilities, content, popup, menu].join("\n");
export { FontFamilyList } from "./font-families.ts";

export { baseStyles, loadNotificationStyles } from "./base-styles.ts";
export { FontFamilyList } from "./font-families.ts";
export { adoptedStylesOf, adoptStyles, markStyleScope } from "./scoped-styles.ts";
export { default as toolbarStyles } from "./toolbar.css?inline";

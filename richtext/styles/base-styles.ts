import { selectColoredElements } from "./colored-elements.ts";
import content from "./content.css?inline";
import { lengthStyles } from "./lengths.ts";
import menu from "./menu.css?inline";
import popup from "./popup.css?inline";
import reset from "./reset.css?inline";
import theme from "./theme.css?inline";
import utilities from "./utilities.css?inline";

/** What every editor needs, in the order of the cascade. */
export const baseStyles = [
  selectColoredElements(theme),
  reset,
  lengthStyles,
  utilities,
  content,
  popup,
  menu,
].join("\n");

/** Few editors ever show a notification. */
export const loadNotificationStyles = async () => (await import("./notifications.css?inline")).default;

import { paletteRule } from "#base/palette";
import { adoptSheet, sharedSheet, styleRootOf } from "#base/styles";
import { adoptLibraryStyles } from "#capture/library";
import pageStyles from "../viewer/page.css?inline";
import frameStyles from "./frame.css?inline";

/** Brings the widget's styles to where the element stands, which may be a host's shadow root. */
export function adoptWidgetStyles(element: Element): void {
  adoptLibraryStyles(element);
  adoptSheet(styleRootOf(element), sharedSheet(paletteRule(".zr-widget") + frameStyles + pageStyles));
}

import { createStyleSheet } from "#modelers/kit";
import layout from "./layout.css?inline";
import propertiesBar from "./properties-bar/properties-bar.css?inline";

export const styleSheet = createStyleSheet(layout, propertiesBar);

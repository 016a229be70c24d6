/*
 * Supplies a sample form for choosing colours, a font, a border and a position. Small schema
 * fragments are shared by the properties, so a change to one reaches each place that uses it. The
 * controls find their values through property paths that must match the keys in the schema and in
 * `data`. The action bar has no property path.
 */
import { field, type SampleForm } from "../sample/sample-form.ts";

const text = { type: "string" };
const flag = { type: "boolean" };
/**
 * The empty last alternative lets "" pass, as `font.color` has it in `data`. Of the colour names
 * only "transparent" passes, so "teal" and "dark blue" in `invalidData` fail.
 */
const color = { type: "string", pattern: "^(#[0-9a-fA-F]{3,8}|rgba?\\(.*\\)|transparent|)$" };
const oneOf = (...qvEnum: string[]) => ({ type: "string", qvEnum });

/**
 * The icon name serves as id and visible text too, so two buttons with one icon would share an id.
 * `actionButton("resolution", "tablet", "Tablet")` gives id and text "tablet", toggled off. Each
 * of the two groups starts with one button on.
 */
const actionButton = (groupName: string, icon: string, tooltip: string, isToggledOn = false) => ({
  type: "action-bar-button",
  id: icon,
  label: { text: icon },
  groupName,
  tooltip,
  isToggledOn,
});

export const pickersSample: SampleForm = {
  schema: {
    type: "object",
    properties: {
      background: color,
      accent: color,
      position: oneOf("nw", "n", "ne", "w", "ce", "e", "sw", "s", "se"),
      font: {
        type: "object",
        properties: {
          family: oneOf("Arial, sans-serif", "Courier New, monospace", "Georgia, serif"),
          size: oneOf("12px", "14px", "16px", "20px"),
          color,
          weight: text,
          style: text,
          decoration: text,
        },
      },
      border: {
        type: "object",
        properties: {
          onTop: flag,
          onBottom: flag,
          onLeft: flag,
          onRight: flag,
          style: oneOf("solid", "dashed", "dotted", "double"),
          color,
          width: { type: "object", properties: { value: { type: "string", pattern: "^\\d*$" }, unit: text } },
          borderRadius: text,
        },
      },
    },
  },
  data: {
    background: "#00b8ba",
    accent: "#336699cc",
    position: "ne",
    font: { family: "Georgia, serif", size: "14px", color: "", weight: "bold", style: "normal" },
    border: {
      onTop: true,
      onBottom: false,
      onLeft: true,
      onRight: false,
      style: "solid",
      color: "transparent",
      width: { value: "1", unit: "px" },
    },
  },
  invalidData: { background: "teal", accent: "dark blue", position: "up" },
  controls: [
    {
      type: "action-bar",
      id: "preview",
      title: "Preview",
      gridColumnEnd: 2,
      controls: [
        actionButton("resolution", "desktop", "Desktop", true),
        actionButton("resolution", "tablet", "Tablet"),
        actionButton("resolution", "mobile", "Phone"),
        { type: "separator" },
        actionButton("visualState", "normal", "Editable", true),
        actionButton("visualState", "readonly", "Read-only"),
        actionButton("visualState", "disabled", "Disabled"),
      ],
    },
    field("color-select", "background", "Background color"),
    field("color-picker", "accent", "Accent color"),
    field("font", "font", "Label font"),
    field("border-picker", "border", "Border"),
    field("omni-alignment", "position", "Position"),
  ],
};

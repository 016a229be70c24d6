/*
 * Supplies a sample form with two rich-text fields that differ in their plugins. `report` is
 * required and starts with formatted text, while `remarks` starts without a value.
 */
import { field, type SampleForm } from "../sample/sample-form.ts";

const richText = { type: "string", qvFormat: { presentationType: "richtext" } } as const;

/**
 * The empty `report` in `invalidData` breaks the schema because an empty text counts as missing in
 * a required property.
 */
export const richTextSample: SampleForm = {
  schema: { type: "object", required: ["report"], properties: { report: richText, remarks: richText } },
  data: {
    report: `<h3>Water damage</h3>
      <div>The kitchen ceiling is <span class="format-bold">still wet</span>.</div>
      <ul><li>Dry the floor</li><li>Call the plumber</li></ul>`,
  },
  invalidData: { report: "" },
  controls: [
    field("richtext-editor", "report", "Report", {
      required: true,
      textStyle: "min-height: 240px",
      rtf: { enabledPlugins: ["alignment", "typography", "font", "color", "lists", "link"] },
    }),
    field("richtext-editor", "remarks", "Remarks", {
      textStyle: "min-height: 240px",
      rtf: { enabledPlugins: ["font", "lists"] },
    }),
  ],
};

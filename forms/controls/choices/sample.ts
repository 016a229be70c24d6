/*
 * A sample form that shows the choice controls with valid data and, separately, with data that
 * breaks the schema. The tests mount it and replace parts of it.
 */
import { field, type SampleForm } from "../sample/sample-form.ts";

const radioGroup = (...qvEnum: string[]) => ({
  type: "string",
  qvEnum,
  qvFormat: { presentationType: "radiogroup" },
});

/**
 * In `invalidData`, `confirmed: false` goes against `const: true`, and "Meteor" isn't among the
 * causes. Each control's second argument must name a property of the schema.
 */
export const choicesSample: SampleForm = {
  schema: {
    type: "object",
    properties: {
      confirmed: { type: "boolean", const: true },
      urgent: { type: "boolean" },
      cause: radioGroup("Water", "Fire", "Storm", "Theft"),
      contact: radioGroup("Phone", "Email", "Letter"),
      unit: { type: "string", qvEnum: ["m²", "ft²"] },
    },
  },
  data: { confirmed: true, urgent: true, cause: "Water", contact: "Email", unit: "m²" },
  invalidData: { confirmed: false, cause: "Meteor" },
  controls: [
    field("check-box", "confirmed", "These details are correct", { required: true }),
    field("toggle-switch", "urgent", "Urgent"),
    field("radio-group", "cause", "Cause", { gridRowEnd: 2 }),
    field("radio-group", "contact", "Contact by", { showHorizontal: true }),
    field("toggle-control", "unit", "Unit of area"),
  ],
};

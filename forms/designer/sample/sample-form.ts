/*
 * Prepares the claim form that the sample page loads and goes back to on reset. The table of
 * properties serves both as the form's schema and as the source of the labels, so a title is
 * written once. `field` joins a control to its property through the id, which doubles as the
 * property path.
 */
import type { JsonSchema } from "#forms/definition";
import { buildForm, type ControlSpec, modelSchemaId } from "./build-form.ts";

/**
 * "Fire" becomes the value "fire" with the text "Fire", so texts that differ only in case would
 * share a value.
 */
const options = (...texts: string[]) => texts.map((text) => ({ value: text.toLowerCase(), text }));

const properties: Record<string, JsonSchema> = {
  claimant: { type: "string", title: "Claimant", qvMaxLength: 60 },
  account: { type: "string", title: "Bank account", qvFormat: { masked: true } },
  incident: { type: "string", title: "Date of incident", qvFormat: { dataType: "date" } },
  cause: { type: "string", title: "Cause", qvOptions: options("Fire", "Storm", "Theft", "Water") },
  description: { type: "string", title: "What happened", qvFormat: { presentationType: "textarea" } },
  reported: { type: "boolean", title: "Reported to the police" },
  witnesses: { type: "integer", title: "Number of witnesses" },
};

/**
 * `runtime` is spread last and can replace the path, the schema id or the whole label. An id
 * without an entry in `properties` gets a label without text.
 */
function field(id: string, type: string, cell: ControlSpec["cell"], runtime = {}): ControlSpec {
  const label = { text: properties[id]?.title };
  return { id, type, cell, runtime: { propertyPath: id, schemaId: modelSchemaId, label, ...runtime } };
}

/** One property has no control yet, and two labels have a translation. */
export const sampleForm = buildForm(
  [
    field("claimant", "text-box", [1, 1, 2], { required: true }),
    field("account", "text-box", [1, 3, 2]),
    field("incident", "datetime", [2, 1], { dataType: "date" }),
    field("cause", "select-box", [2, 2]),
    field("reported", "check-box", [2, 3, 2]),
    field("description", "text-area", [3, 1, 4, 2]),
  ],
  {
    schema: { $id: modelSchemaId, type: "object", properties, required: ["claimant"] },
    localizations: {
      de: { schema: { properties: { claimant: { title: "Antragsteller" }, cause: { title: "Ursache" } } } },
    },
  },
);

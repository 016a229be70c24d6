/*
 * Describes a form that shows the containers with a few text boxes in each. Small helpers build
 * the control definitions, and a list of names yields the schema's plain string properties.
 * Controls and schema meet only through the property path, so a new text box needs its path in
 * that list or a property of its own. Valid and invalid data are kept side by side for the same
 * controls.
 */
import type { ControlDefinition } from "#forms/protocol";
import { field, type SampleForm } from "../sample/sample-form.ts";
import mapAddress from "./sample-map.svg?url&no-inline";

/**
 * The path has to be a property of the schema below; `more` carries settings such as `required` or
 * `repeating`.
 */
const text = (path: string, label: string, more?: ControlDefinition) => field("text-box", path, label, more);

/** A titled container or pane with its controls on a grid. */
export const group = (
  type: string,
  id: string,
  title: string,
  controls: ControlDefinition[],
  more?: ControlDefinition,
) => ({
  type,
  id,
  title: { show: true, text: title },
  controls: [{ type: "responsive-form-grid", id: `${id}-grid`, numberOfColumns: 2, controls }],
  ...more,
});

/**
 * One tab or accordion pane. Its controls come as separate arguments, so that the nested
 * definitions below stay short.
 */
const pane = (id: string, title: string, ...controls: ControlDefinition[]) =>
  group("form-container", id, title, controls);

/**
 * Becomes one string property for each word. `phones` is missing here because it is an array and
 * is declared by itself in the schema.
 */
const names =
  "street city bank iban make plate broker email witness police from to before after room floor first last previewed start end tested".split(
    " ",
  );
/**
 * Has to be encoded before it goes into a data address, as is done for the city's icon: a bare
 * `#`, as in the fill colour, would start a fragment and cut the image off.
 */
const pin = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 16"><path d="M8 15 3.5 8a5 5 0 1 1 9 0z" fill="#6d93d6"/></svg>`;

/**
 * The invalid data empties the three required properties and gives a second phone number of 28
 * characters where 16 are allowed. `plate` and `email` stand on different tabs, so errors can be
 * seen on both. Two phone numbers with `maxAllowed: 3` leave room for adding one more entry.
 */
export const containersSample: SampleForm = {
  schema: {
    type: "object",
    required: ["street", "plate", "email"],
    properties: {
      ...Object.fromEntries(names.map((name) => [name, { type: "string" }])),
      phones: { type: "array", items: { type: "string", maxLength: 16 }, qvFormat: { repeating: true } },
    },
  },
  data: {
    street: "12 Mill Lane",
    city: "Leeds",
    plate: "LS21 KTX",
    email: "lee@brokers.example",
    phones: ["0113 496 0123", "07700 900456"],
  },
  invalidData: {
    street: "",
    plate: "",
    email: "",
    phones: ["0113 496 0123", "07700 900456 or 07700 900457"],
  },
  controls: [
    group(
      "control-container",
      "address",
      "Address",
      [
        text("street", "Street", { required: true }),
        text("city", "City", { withIcon: true, icon: `data:image/svg+xml,${encodeURIComponent(pin)}` }),
      ],
      { autoHeight: true },
    ),
    group("section", "payment", "Payment", [text("bank", "Bank"), text("iban", "IBAN")]),
    {
      type: "tabs",
      id: "tabs",
      controls: [
        pane("vehicle", "Vehicle", text("make", "Make"), text("plate", "Number plate", { required: true })),
        pane("agency", "Broker", text("broker", "Name"), text("email", "Email", { required: true })),
      ],
    },
    text("phones", "Phone numbers", { repeating: true, maxAllowed: 3 }),
    {
      type: "accordion",
      id: "accordion",
      controls: [
        pane("witnesses", "Witnesses", text("witness", "Name")),
        pane("report", "Police report", text("police", "File number")),
      ],
    },
    {
      type: "tabs",
      id: "sections",
      scrollToSection: true,
      controls: [
        pane(
          "journey",
          "Journey",
          text("from", "From", { gridColumnEnd: 2 }),
          text("to", "To", { gridColumnEnd: 2 }),
        ),
        pane(
          "mileage",
          "Mileage",
          text("before", "Before", { gridColumnEnd: 2 }),
          text("after", "After", { gridColumnEnd: 2 }),
        ),
      ],
    },
    { type: "h-flex", id: "row", controls: [text("room", "Room"), text("floor", "Floor")] },
    {
      type: "components-container",
      id: "components",
      controls: [text("first", "First name"), text("last", "Last name")],
    },
    group("responsive-container", "preview", "", [text("previewed", "In a preview")]),
    {
      type: "iframe",
      id: "frame",
      title: { text: "Where it happened" },
      url: mapAddress,
      sandbox: "",
    },
    {
      type: "v-flex",
      id: "column",
      controls: [text("start", "Start of the leak"), text("end", "End of the leak")],
    },
    group("test-wrapper", "wrapper", "", [text("tested", "In a test wrapper")]),
  ],
};

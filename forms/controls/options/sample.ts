/*
 * Builds a sample form in which the option controls share property names with a schema, stored
 * data and deliberately invalid data. The adjuster's options come from an external reference and
 * the `options` record, while the other properties carry theirs in the schema as `qvOptions`. A
 * property that is renamed has to be renamed in each of these places.
 */
import { field, type SampleForm } from "../sample/sample-form.ts";

/** Options whose values are their texts in lower case. */
const optionsOf = (...texts: string[]) => texts.map((text) => ({ value: text.toLowerCase(), text }));

/**
 * Schema of a property that holds several values. With `minItems: 1` an empty list is invalid,
 * which is what `damaged` and `contact` have in the invalid data.
 */
const several = (...texts: string[]) => ({
  type: "array",
  minItems: 1,
  items: { type: "string" },
  qvOptions: optionsOf(...texts),
  qvFormat: { presentationType: "multiselect" },
});

/**
 * Far more than the 60 rows up to which `RowWindow` draws a list whole. Indexes start at 0, so
 * `p-1` in the invalid data names no part.
 */
const parts = Array.from({ length: 10_000 }, (_, index) => {
  // The kinds repeat every five parts: for index 7, 7 % 5 is 2, so `p7` is "Headlight 10007".
  const kind = ["Bumper", "Door", "Headlight", "Mirror", "Windshield"][index % 5];
  // Counting from 10,000 gives five digits throughout, up to 19999.
  return { value: `p${index}`, text: `${kind} ${10_000 + index}` };
});

/**
 * Stored values have to be the lower-case texts that `optionsOf` makes, such as `e-mail` for
 * "E-mail". The invalid room has 31 characters where `maxLength` allows 20, and `baker` is not
 * among the trades.
 */
export const optionsSample: SampleForm = {
  schema: {
    type: "object",
    required: ["cause"],
    properties: {
      cause: { type: "string", qvOptions: optionsOf("Burglary", "Fire", "Hail", "Storm", "Water damage") },
      part: { type: "string", qvOptions: parts },
      room: {
        type: "string",
        maxLength: 20,
        qvOptions: optionsOf("Basement", "Bathroom", "Bedroom", "Kitchen", "Living room"),
        qvFormat: { presentationType: "combobox" },
      },
      damaged: several("Ceiling", "Doors", "Floor", "Furniture", "Roof", "Walls", "Windows"),
      trades: several("Carpenter", "Electrician", "Glazier", "Painter", "Plumber", "Roofer"),
      contact: several("Letter", "E-mail", "Phone"),
      deadline: {
        type: "string",
        qvFormat: { presentationType: "combobox" },
        qvOptions: [
          {
            value: "today",
            text: "Today",
            type: "system",
            tooltip: "The day on which the form is filled in",
          },
          { value: "reported", text: "Date of the report", type: "property" },
          { value: "inspected", text: "Date of the inspection", type: "property" },
        ],
      },
      adjuster: { type: "string", qvFormat: { presentationType: "user", dataType: "userorgroup" } },
    },
    qvExternalReferences: [{ propertyPath: "adjuster", target: { dataSource: "usersandgroups" } }],
  },
  options: {
    adjuster: [
      { id: "u1", name: "Ada Okafor", email: "ada@example.com", title: "Adjuster", office: "Leeds" },
      { id: "u2", name: "Jonas Weber", email: "jonas@example.com", department: "Motor claims" },
      { id: "u3", name: "Mei Tanaka" },
      { id: "g1", name: "Property claims", isGroup: true },
    ],
  },
  data: {
    cause: "storm",
    part: "p4",
    room: "kitchen",
    adjuster: "u1",
    deadline: "inspected",
    damaged: ["ceiling", "floor", "walls"],
    trades: ["painter", "plumber"],
    contact: ["e-mail"],
  },
  invalidData: {
    cause: "",
    part: "p-1",
    room: "The small room under the stairs",
    adjuster: "u9",
    damaged: [],
    trades: ["baker"],
    contact: [],
  },
  controls: [
    field("select-box", "cause", "Cause", { required: true }),
    field("type-ahead", "part", "Spare part"),
    field("combo-box", "room", "Room", { placeholder: "Choose or type a room" }),
    field("user-control", "adjuster", "Adjuster", { dataType: "userorgroup" }),
    field("multi-select", "damaged", "Damaged"),
    field("multi-select", "trades", "Trades", { showConciseView: true, sort: "asc" }),
    field("simple-list", "contact", "Contact by"),
    field("components-list", "deadline", "Repair starts after", { allowUserInput: true, dataType: "date" }),
  ],
};

/*
 * Describes a sample form with three heading lists: a sorted grid, a list with a nested folder and
 * a facet filter, and one whose body is a form. The models are built by item, and the form's data
 * refers to them by id, so each id used there needs its model in relatedModels. prepare adds the
 * facets later, because they are set on the list element and not through the configuration.
 */
import { type JsonRecord, readRecord, readText } from "#base/json";
import { buildFacet } from "../facets/index.ts";
import { field, type SampleForm } from "../sample/sample-form.ts";
import type { HeadingList } from "./heading-list.ts";

const schemaId = "https://example.com/schemas/list-item";
const ids = { type: "array", items: { type: "string" } };
const relation = (propertyPath: string) => ({ propertyPath, cardinality: "toMany", target: { schemaId } });

/**
 * The text doubles as the id, so it has to be unique across all the arrays below. Values in `more`
 * come last and win over text and imageCss.
 */
const item = (text: string, icon: string, more: JsonRecord = {}) => ({
  id: text,
  schemaId,
  data: { text, imageCss: `var(--kzr-svg-${icon})`, ...more },
});

const components = [
  item("Table", "columns"),
  item("Date", "calendar-icon"),
  item("Check box", "checkbox-on"),
  item("Radio button group", "radio-on"),
  item("Internationalization", "preview-desktop"),
];

/**
 * Address is the folder; its child_items name the two models in the `address` array by id.
 */
const attributes = [
  item("Name", "preview-editable", { typeOf: "Text" }),
  item("Born", "calendar-icon", { typeOf: "Date" }),
  item("Email", "preview-editable", { typeOf: "Text" }),
  item("Joined", "calendar-icon", { typeOf: "Date" }),
  item("Address", "columns", { isFolder: true, child_items: ["Street", "City"] }),
];

const address = [
  item("Street", "preview-editable", { typeOf: "Text" }),
  item("City", "preview-editable", { typeOf: "Text" }),
];

const section = { isCollapsible: true, border: "border: 1px solid var(--kzr-container-border-color);" };

/**
 * invalidData breaks the title's rule: "C" has 1 character where minLength asks for 3, while
 * "Customer" has 8.
 */
export const headingListSample: SampleForm = {
  schema: {
    type: "object",
    properties: { components: ids, child_items: ids, title: { type: "string", minLength: 3 } },
    qvReferences: [relation("components"), relation("child_items")],
  },
  additionalSchemas: [
    {
      $id: schemaId,
      type: "object",
      properties: { text: { type: "string" }, child_items: ids },
      qvReferences: [relation("child_items")],
    },
  ],
  relatedModels: [...components, ...attributes, ...address],
  data: {
    components: components.map(({ id }) => id),
    child_items: attributes.map(({ id }) => id),
    title: "Customer",
  },
  invalidData: { title: "C" },
  controls: [
    field("ul-list", "components", "Components", { ...section, display: "grid", sort: "asc" }),
    field("ul-list", "child_items", "Model attributes", {
      ...section,
      allowFacetedFiltering: true,
      gridRowEnd: 2,
    }),
    field("ul-list", "", "Control properties", {
      ...section,
      id: "properties",
      display: "form",
      controls: [
        {
          type: "form-container",
          id: "pane",
          controls: [
            {
              type: "responsive-form-grid",
              numberOfColumns: 1,
              controls: [field("text-box", "title", "Title")],
            },
          ],
        },
      ],
    }),
  ],
  prepare(root) {
    // Gives one list of types per model, folder contents included. An empty text is filtered out,
    // so a model without a type adds an empty list.
    const types = [...attributes, ...address].map(({ data }) =>
      [readText(readRecord(data).typeOf)].filter(Boolean),
    );
    const facets = [buildFacet("Data type", "typeOf", types)];
    // The list exists once the caller has put the form on the page.
    setTimeout(() => (root.getComponentModel("child_items") as HeadingList | undefined)?.setFacets(facets));
  },
};

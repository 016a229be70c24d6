/*
 * Defines a sample form with fixed texts, a picture, a link, buttons and row actions. The hooks
 * that prepare installs on the item manager turn a press into a sentence and store it under the
 * pressed property. The last control is a label field for that same property, so the form itself
 * reports what was pressed.
 */
import { field, type SampleForm } from "../sample/sample-form.ts";

/**
 * Goes through encodeURIComponent before it becomes a data URL, since the # of the fill colour
 * would otherwise start a fragment and cut the picture off.
 */
const house = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 30"><path d="M20 2 2 16h5v12h26V16h5z" fill="#6d93d6"/></svg>`;

/**
 * The extra settings are spread last, so they also win over type, id and label.
 */
const fixed = (type: string, id: string, text: string, more = {}) => ({ type, id, label: { text }, ...more });

export const displaySample: SampleForm = {
  schema: { type: "object", properties: { claim: { type: "string" }, pressed: { type: "string" } } },
  data: { claim: "C-2041", pressed: "No button was pressed yet." },
  prepare(_root, { itemManager, itemId }) {
    const showPress = (name: unknown) =>
      itemManager.setValue("pressed", `${name} was pressed.`, {}, true, itemId);
    itemManager.afterPressCallback = showPress;
    // An action named "copy" gives: The row action "copy" was pressed.
    itemManager.executeActionInterceptor = ({ actionName }) => showPress(`The row action "${actionName}"`);
  },
  controls: [
    fixed("label", "title", "Your claim", {
      labelStyle: "font-size: 20px; font-weight: bold;",
      gridColumnEnd: 2,
    }),
    field("text-box", "claim", "Claim number"),
    fixed("image", "picture", "Insured building", {
      imageData: `data:image/svg+xml,${encodeURIComponent(house)}`,
      gridRowEnd: 2,
    }),
    // biome-ignore lint/suspicious/noTemplateCurlyInString: the link fills in the property
    fixed("link", "link", "Track this claim", { url: "https://claims.example/track?id=${claim}" }),
    { type: "separator", id: "separator", gridColumnEnd: 2 },
    fixed("button", "submit", "Submit", { name: "Submit" }),
    fixed("button", "save", "Save draft", { name: "Save draft", class: "kzr-button-secondary" }),
    fixed("image-button", "find", "Find policy", {
      name: "Find policy",
      backgroundImage: "qz5mc-search-button",
    }),
    { type: "row-actions", id: "actions" },
    field("label", "pressed", ""),
  ],
};

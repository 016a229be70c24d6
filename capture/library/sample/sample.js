// A form for one captured document: each value is checked as its field's definition says.
import { CaptureDocument, DocType, FieldValidation } from "../define.ts";

const visible = { rectangle: { width: 1, height: 1 } };
const type = new DocType({
  name: "Invoice",
  locale: "en-US",
  fields: [
    { name: "Number", inputMaskPattern: "000-00", uiControlInfo: visible },
    { name: "Date", indexFieldType: "DateTime", viewFormat: "MM/dd/yyyy", uiControlInfo: visible },
    { name: "Total", indexFieldType: "Number", minValue: 1, maxValue: 5000, uiControlInfo: visible },
  ],
});
const invoice = new CaptureDocument(type);

/**
 * Reads the document anew on each call, so the page shows what the document holds, not what was
 * typed. A field without a value gives undefined, which JSON.stringify leaves out.
 */
const show = () => {
  const values = invoice.nodeList.map(({ name, value }) => [name, value?.value]);
  document.querySelector("pre").textContent = JSON.stringify(Object.fromEntries(values), null, 2);
};

for (const documentField of invoice.nodeList) {
  documentField.padRows(1);
  const [label, input, error] = ["label", "input", "output"].map((tag) => document.createElement(tag));
  label.htmlFor = input.id = documentField.name;
  label.textContent = documentField.name;
  input.addEventListener("change", () => {
    // An accepted entry gives no message, and the empty string then clears the error left by an
    // earlier entry. The output is refreshed either way.
    error.textContent =
      FieldValidation.enterText(input.value, { documentField, index: 0 }, [])?.message ?? "";
    show();
  });
  document.querySelector("form").append(label, input, error);
}
// Shows the values before the first change event.
show();

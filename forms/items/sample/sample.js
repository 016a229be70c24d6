// Checks form data without showing a form.
import { createFormHost } from "../define.ts";

const schema = {
  type: "object",
  properties: { amount: { type: "number", title: "Amount", qvMinimum: 5, qvMaximum: 10 } },
};
const input = document.querySelector("input");

async function check() {
  // Each check builds a new host from the current input, so no errors or values carry over from
  // the previous one.
  const errors = await createFormHost({ schema, data: { amount: input.value } }).validate();
  document.querySelector("output").textContent = errors.flatMap((error) => error.errorCollection).join(" ");
}
input.addEventListener("input", check);
// Checks the initial value too, before anyone types.
await check();

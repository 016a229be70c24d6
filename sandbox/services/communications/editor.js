// The script of the document editor's page. It edits the letter that the address names, and answers the calls of
// the page around its frame.

const form = document.querySelector("form");
const status = form.querySelector("[role=status]");
const areas = [...form.querySelectorAll("input, textarea")];
/**
 * `#/open/nordwind/42` becomes `/design/editor/nordwind/42`, the path for both loading and saving.
 */
const address = location.hash.replace("#/open", "/design/editor");

/**
 * `defaultValue` holds the text as last stored, so the fields themselves remember what has been
 * saved.
 */
const hasChanged = () => areas.some((area) => area.value !== area.defaultValue);
const firstRequired = () => areas.find((area) => !area.value.trim());

/** Shows a failure, and gives nothing then. */
async function send(options) {
  try {
    const response = await fetch(address, { headers: { "content-type": "application/json" }, ...options });
    // An answer that isn't JSON throws here, and so shows the same message as a service that can't
    // be reached.
    const answer = await response.json();
    if (response.ok) return answer;
    status.textContent = answer.message;
  } catch {
    status.textContent = "The service doesn't answer.";
  }
}

function markStored(letter) {
  for (const area of areas) area.defaultValue = letter[area.id];
}

async function save() {
  if (!hasChanged()) return true;
  // A copy of the text as it is sent. Marking this copy as stored, not the fields' later values,
  // keeps anything typed during the request counted as a change.
  const letter = Object.fromEntries(areas.map(({ id, value }) => [id, value]));
  const earlier = Object.fromEntries(areas.map(({ id, defaultValue }) => [id, defaultValue]));
  const body = JSON.stringify({ ...letter, earlier });
  // The browser's check comes first: it points out an empty required field, and nothing is sent.
  if (!form.reportValidity() || !(await send({ method: "PUT", body }))) return false;
  markStored(letter);
  status.textContent = "Saved";
  return true;
}

function focus(area) {
  area?.focus();
  return area?.id ?? null;
}

/** Each gives the value of its one response. */
const operations = new Map(
  Object.entries({
    hasChanged,
    save,
    implicitSave: save,
    getFirstRequiredEditArea: () => firstRequired()?.id ?? null,
    navigateToFirstRequiredEditableArea: () => focus(firstRequired()),
    // Entering from the top focuses the first field, the subject; from below, `at(-1)` focuses the
    // last, the text.
    passTabNavControl: (fromTop) => focus(areas.at(fromTop ? 0 : -1)),
  }),
);

/** Each replies whenever its event occurs. */
const subscriptions = new Map(
  Object.entries({
    addReplayEventListener: (reply, name) =>
      form.addEventListener(name, ({ target }) => reply({ eventName: name, area: target.id })),
    registerTabNavCallback: (reply) =>
      form.addEventListener("keydown", ({ key, shiftKey, target }) => {
        // Only Tab on the last field or Shift+Tab on the first is reported. Moves between the
        // fields stay the browser's business.
        if (key === "Tab" && target === areas.at(shiftKey ? 0 : -1)) reply({ backwards: shiftKey });
      }),
  }),
);

// The page's content security policy lets only pages of this machine be its parent.
addEventListener("message", async ({ source, origin, data }) => {
  if (source !== parent || typeof data !== "string") return;
  const { uniqueIdentifier, methodName, args = [], action } = JSON.parse(data);
  if (action !== "method call") return;
  // The identifier of the call goes back with each reply, so that the parent can tell which call
  // it belongs to.
  const replyAs = (action) => (returnValue) =>
    parent.postMessage(JSON.stringify({ uniqueIdentifier, returnValue, action }), origin);
  const name = methodName.replace("EditorAPI.document.", "");
  // `EditorAPI.document.save` runs `save` and answers once with true or false. A subscription
  // instead receives the reply function itself, to use at later events.
  if (operations.has(name)) replyAs("method response")(await operations.get(name)(...args));
  else if (subscriptions.has(name)) subscriptions.get(name)(replyAs("method subscribed"), ...args);
  else console.error(`The editor has no operation ${methodName}`);
});

addEventListener("beforeunload", (event) => {
  // Makes the browser ask before it leaves the page with unsaved text.
  if (hasChanged()) event.preventDefault();
});

form.addEventListener("input", () => {
  status.textContent = hasChanged() ? "Not saved" : "";
});
form.addEventListener("submit", (event) => {
  event.preventDefault();
  save();
});

/**
 * The page's HTML starts with its controls disabled. If loading fails they stay so, and the status
 * keeps the reason.
 */
const letter = await send();
if (letter) {
  form.querySelector("h1").textContent = letter.name;
  // This also fills the fields: the value of a field that nobody has touched follows its
  // `defaultValue`.
  markStored(letter);
  for (const control of form.elements) control.disabled = false;
}

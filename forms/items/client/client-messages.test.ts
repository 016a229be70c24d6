/*
 * Plays the hosting client around a form: it reports file changes, requests saves and answers
 * questions, then checks the stored data, the posted messages and the flags. The replaced
 * postMessage closes the loop: it records a message and returns an answer through
 * initializeMessageEvents with the same transactionId, since code that awaits an answer goes on
 * only when that id comes back.
 */
import { expect, test } from "vitest";
import type { ClientMessage } from "../records.ts";
import { createTestForm } from "../testing/test-form.ts";

/** A form beside a file, whose user gives `choices` in turn. */
function openFile(...choices: (string | undefined)[]) {
  const form = createTestForm({
    schema: { properties: { name: { type: "string" } } },
    data: { name: "first" },
  });
  const { manager } = form;
  const receive = (data: ClientMessage) => manager.initializeMessageEvents({ data });
  const posted: ClientMessage[] = [];
  // Decoding gives angle brackets and a space; the question shows the name without the brackets,
  // as my file.json.
  manager.modelUri = "file:///models/%3Cmy%20file%3E.json";
  manager.clientAPI.postMessage = (message) => {
    if (message.type !== "getProblemsInModelData") posted.push(message);
    // When the choices run out or hold undefined, the question counts as dismissed.
    const data = message.type === "showMessage" ? choices.shift() : [];
    void receive({ transactionId: message.transactionId, response: true, data });
  };
  const changeOnDisk = (event?: object, source = manager.target) => {
    const modelData = { id: form.itemId, data: { name: "on disk" } };
    const modelFileEventData = { modelUri: manager.modelUri, modelData, ...event };
    return receive({ source, request: true, data: { event: "fileEvent", modelFileEventData } });
  };
  return { ...form, receive, posted, changeOnDisk };
}

test("without edits a changed file is reloaded, unless it is the form's own save or a stranger's word", async () => {
  const form = openFile();
  await form.changeOnDisk({ modelHasJustBeenSaved: true });
  await form.changeOnDisk({}, "stranger");
  expect(form.stored("name")).toBe("first");
  await form.changeOnDisk();
  expect(form.stored("name")).toBe("on disk");
  expect(form.commands).toMatchObject([{ type: "rebind", propertyPath: "*" }]);
});

test.each([
  ["Keep", "on disk", []],
  ["Overwrite", "edited", ["save"]],
])("a dismissed question comes again at the save; %s leaves %j", async (choice, name, saves) => {
  const form = openFile(undefined, choice);
  // The edit makes the model dirty; without it the changed file would be loaded without a
  // question.
  await form.commit("name", "edited");
  await form.changeOnDisk();
  expect(form.posted[0]?.message).toContain('The file "my file.json" has been modified');
  // The dismissal left the change on disk pending, so saving asks again, and the response follows
  // only once that is settled.
  await form.receive({ type: "saveFile", requestId: 7 });
  expect(form.posted.map(({ type }) => type)).toEqual(["showMessage", "showMessage", ...saves, "response"]);
  expect(form.stored("name")).toBe(name);
  expect(form.manager).toMatchObject({ isModelDirty: false, hasModelChangedInFsWhenDirty: false });
  expect(form.manager.promiseQueue).toEqual({});
});

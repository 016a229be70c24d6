import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, expect, test, vi } from "vitest";
import { updateAppContext } from "#shell/context";
import { closeModel, keepChanges, nameOf, openModel, useOpenModel } from "./open-model.ts";

const named = (name: string) => ({ properties: { name, category: "Claims" } });
const origin = { id: "3", deploymentSpace: "SUBSCRIPTION", sourceType: null, version: 3 };
const a = { baseUrl: "https://one.example", tenantId: "a", userId: "ada" };
const b = { ...a, tenantId: "b" };
const ofEve = { ...a, userId: "eve" };

afterEach(() => [a, b, ofEve].forEach(closeModel));

function Opened() {
  const model = useOpenModel();
  return model && nameOf(model);
}

/** The module as another window, or this one after a reload, would load it. */
const loadAgain = (): Promise<typeof import("./stored-model.ts")> =>
  import(/* @vite-ignore */ `./stored-model.ts?window=${crypto.randomUUID()}`);

const writeCopies = () => window.dispatchEvent(new Event("pagehide"));

test("a second window leaves the first one's copy alone, and takes over one that was left behind", async () => {
  updateAppContext(a);
  openModel(named("Payout"), origin);
  keepChanges(a, { json: named("Payout of claims"), isChanged: true });
  writeCopies();
  const copies = { ...localStorage };
  const changes = { json: named("Payout of claims"), category: "Claims", isChanged: true };
  const stored = { ...origin, key: "", ...a, ...changes, openIn: "model" as const };

  const second = await loadAgain();
  expect(await second.restoreModels()).toEqual([]);
  second.storeOpenModel({ ...stored, json: named("Intake") });
  writeCopies();
  second.forgetStoredModel(a);
  expect({ ...localStorage }).toEqual(copies);

  closeModel(a);
  Object.assign(localStorage, copies);
  updateAppContext(b);
  expect(await second.restoreModels()).toEqual([]);
  updateAppContext(a);
  await expect.poll(second.restoreModels).toEqual([stored]);
  second.forgetStoredModel(a);
});

test("a damaged copy is removed", async () => {
  vi.spyOn(console, "error").mockImplementationOnce(() => {});
  Object.assign(localStorage, { "lib-openmodel:1": "{}", "lib-openmodelcopy:1": "{broken" });
  expect(await (await loadAgain()).restoreModels()).toEqual([]);
  expect(localStorage).toHaveLength(0);
});

test.each([
  ["tenant", b],
  ["person", ofEve],
])("each %s has its own open model, so that none is lost or saved as another's", async (_, other) => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  const box = document.createElement("div");
  const enter = (place: typeof a) => act(async () => updateAppContext(place));
  await enter(a);
  openModel(named("Payout"), origin);
  await act(async () => createRoot(box).render(<Opened />));
  expect(box.textContent).toBe("Payout");
  await enter(other);
  expect(box.textContent).toBe("");
  await act(async () => openModel(named("Intake"), origin));
  expect(box.textContent).toBe("Intake");
  writeCopies();
  expect(Object.keys(localStorage).filter((key) => key.startsWith("lib-openmodel:"))).toHaveLength(2);
  await act(async () => closeModel(other));
  await enter(a);
  expect(box.textContent).toBe("Payout");
  await act(async () => closeModel(a));
});

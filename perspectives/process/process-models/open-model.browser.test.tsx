import { act } from "react";
import { createRoot } from "react-dom/client";
import { afterEach, expect, test, vi } from "vitest";
import { updateAppContext } from "#shell/context";
import { closeModel, keepChanges, nameOf, openModel, useOpenModel } from "./open-model.ts";
import { readStoredModels } from "./stored-model.ts";

const named = (name: string) => ({ properties: { name, category: "Claims" } });
const origin = { deploymentSpace: "SUBSCRIPTION", sourceType: null, version: 3 };
const a = { baseUrl: "https://one.example", tenantId: "a" };
const b = { ...a, tenantId: "b" };

afterEach(() => [a, b].forEach(closeModel));

function Opened() {
  const model = useOpenModel();
  return model && nameOf(model);
}

test("what was open is there after a reload, with its changes and where it came from", () => {
  updateAppContext(a);
  openModel(named("Payout"), origin);
  keepChanges(a, { json: named("Payout of claims"), isChanged: true });
  window.dispatchEvent(new Event("pagehide"));
  const stored = { ...origin, ...a, json: named("Payout of claims"), category: "Claims", isChanged: true };
  expect(readStoredModels()).toEqual([stored]);
  vi.spyOn(console, "error").mockImplementationOnce(() => {});
  localStorage.setItem("lib-openmodelcopy:a@https://one.example", "{broken");
  expect(readStoredModels()).toEqual([]);
  expect(localStorage).toHaveLength(0);
});

test("each tenant has its own open model, so that none is lost or saved into another tenant", async () => {
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true });
  const box = document.createElement("div");
  const enter = (place: typeof a) => act(async () => updateAppContext(place));
  await enter(a);
  openModel(named("Payout"), origin);
  await act(async () => createRoot(box).render(<Opened />));
  expect(box.textContent).toBe("Payout");
  await enter(b);
  expect(box.textContent).toBe("");
  await act(async () => openModel(named("Intake"), origin));
  expect(box.textContent).toBe("Intake");
  window.dispatchEvent(new Event("pagehide"));
  expect(readStoredModels()).toHaveLength(2);
  await act(async () => closeModel(b));
  await enter(a);
  expect(box.textContent).toBe("Payout");
  await act(async () => closeModel(a));
});

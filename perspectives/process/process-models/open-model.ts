import { create } from "zustand";
import { type JsonRecord, readRecord, readText } from "#base/json";
import { appContext, useAppContext } from "#shell/context";
import { forgetStoredModel, type OpenModel, readStoredModel, storeOpenModel } from "./stored-model.ts";

const useOpened = create<{ model: OpenModel | null }>(() => ({ model: readStoredModel() }));

export const nameOf = ({ json }: OpenModel): string =>
  readText(readRecord(json.properties).name) || "Process without a name";

/** The open model, unless the developer has signed in elsewhere meanwhile. */
export function useOpenModel(): OpenModel | null {
  const model = useOpened((opened) => opened.model);
  const baseUrl = useAppContext((appCtx) => appCtx.baseUrl);
  const tenantId = useAppContext((appCtx) => appCtx.tenantId);
  return model?.baseUrl === baseUrl && model.tenantId === tenantId ? model : null;
}

/** The same, wherever the developer is signed in. */
export const openedModel = (): OpenModel | null => useOpened.getState().model;

type Origin = Pick<OpenModel, "deploymentSpace" | "sourceType" | "version">;

export function openModel(json: JsonRecord, { deploymentSpace, sourceType, version }: Origin): void {
  const { baseUrl, tenantId } = appContext();
  const category = readText(readRecord(json.properties).category);
  const origin = { deploymentSpace, sourceType, version, category, baseUrl, tenantId };
  keep({ json, ...origin, isChanged: false });
}

export function keepChanges(changes: Pick<OpenModel, "json" | "isChanged">): void {
  const model = openedModel();
  if (model) keep({ ...model, ...changes });
}

export function closeModel(): void {
  forgetStoredModel();
  useOpened.setState({ model: null });
}

function keep(model: OpenModel): void {
  storeOpenModel(model);
  useOpened.setState({ model });
}

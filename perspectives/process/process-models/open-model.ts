import { create } from "zustand";
import { type JsonRecord, readRecord, readText } from "#base/json";
import { appContext, useAppContext } from "#shell/context";
import { processKind } from "./process-kind.ts";
import {
  forgetStoredModel,
  type OpenModel,
  type Place,
  restoreModels,
  storeOpenModel,
} from "./stored-model.ts";

const restored = await restoreModels();

/** One for each tenant and person, so that a model is neither lost by a new sign-in nor saved in its name. */
const useOpened = create<{ models: readonly OpenModel[] }>(() => ({ models: restored }));

export const isSamePlace = (one: Place, other: Place): boolean =>
  one.baseUrl === other.baseUrl && one.tenantId === other.tenantId && one.userId === other.userId;

export const nameOf = ({ json }: OpenModel): string =>
  readText(readRecord(json.properties).name) || "Untitled process";

/** The model that is open where the developer is signed in. */
export function useOpenModel(): OpenModel | null {
  const baseUrl = useAppContext((appCtx) => appCtx.baseUrl);
  const tenantId = useAppContext((appCtx) => appCtx.tenantId);
  const userId = useAppContext((appCtx) => appCtx.userId);
  return useOpened(({ models }) => find(models, { baseUrl, tenantId, userId }));
}

export const openedModel = (place: Place = appContext()): OpenModel | null =>
  find(useOpened.getState().models, place);

type Origin = Pick<OpenModel, "id" | "deploymentSpace" | "sourceType" | "version">;

export function openModel(
  json: JsonRecord,
  { id, deploymentSpace, sourceType, version }: Origin,
  view: Pick<OpenModel, "openIn" | "instance"> = { openIn: "model" },
): void {
  const { baseUrl, tenantId, userId } = appContext();
  const category = readText(readRecord(json.properties).category);
  const key = processKind.keyOf(json);
  const origin = { id, key, deploymentSpace, sourceType, version, category, baseUrl, tenantId, userId };
  keep({ json, ...origin, ...view, isChanged: false });
}

export function keepChanges(
  place: Place,
  changes: Partial<Pick<OpenModel, "id" | "key" | "json" | "isChanged">>,
): void {
  const model = openedModel(place);
  if (model) keep({ ...model, ...changes });
}

export function closeModel(place: Place): void {
  forgetStoredModel(place);
  useOpened.setState(({ models }) => ({ models: without(models, place) }));
}

function keep(model: OpenModel): void {
  storeOpenModel(model);
  useOpened.setState(({ models }) => ({ models: [...without(models, model), model] }));
}

const find = (models: readonly OpenModel[], place: Place): OpenModel | null =>
  models.find((model) => isSamePlace(model, place)) ?? null;

const without = (models: readonly OpenModel[], place: Place): OpenModel[] =>
  models.filter((model) => !isSamePlace(model, place));

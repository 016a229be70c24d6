import { create } from "zustand";
import { type JsonRecord, readNumber } from "#base/json";
import { createTurns } from "#base/load";
import { type AppContext, appContext, useAppContext } from "#shell/context";
import type { ModelKind, ModelVersion } from "./model-kind.ts";
import { readModel } from "./model-requests.ts";

/** A model that is open in an `EditorPage`. */
export interface EditedModel {
  /** As it was opened. The modeler holds the edits. */
  json: JsonRecord;
  /** The stored version that was opened; null for a new model. */
  id: string | null;
  /** Null for a model that isn't stored yet, or if the service doesn't tell it. */
  version: number | null;
  deploymentSpace: string;
  /** Where it was opened, so that it is never deployed into another tenant. */
  place: string;
}

const placeOf = ({ baseUrl, tenantId }: AppContext): string => `${baseUrl} ${tenantId}`;

/** Knows the one model of a kind that is open. It stays open while other screens are shown. */
export function createEditedModel(kind: ModelKind) {
  const useOpened = create<{ model: EditedModel | null }>(() => ({ model: null }));
  const startOpening = createTurns();
  return {
    useModel(): EditedModel | null {
      const place = useAppContext(placeOf);
      return useOpened(({ model }) => (model?.place === place ? model : null));
    },
    openNew: (json: JsonRecord): void =>
      useOpened.setState({
        model: { json, id: null, version: null, deploymentSpace: "TENANT", place: placeOf(appContext()) },
      }),
    /** Without a version, it has the one that the model names. */
    async openStored({ id, version, deploymentSpace = "TENANT" }: Partial<ModelVersion> & { id: string }) {
      const place = placeOf(appContext());
      const before = useOpened.getState().model;
      const isLast = startOpening();
      const read = await readModel(kind, id);
      // A new one that was opened meanwhile may have changes.
      if (!read.ok || !isLast() || useOpened.getState().model !== before) return;
      const json = read.data;
      useOpened.setState({
        model: { json, id, version: version ?? readNumber(json.version), deploymentSpace, place },
      });
    },
    /** @param opened stays closed when another model was opened after it */
    close: (opened?: EditedModel): void =>
      useOpened.setState(({ model }) => (opened && model !== opened ? {} : { model: null })),
  };
}

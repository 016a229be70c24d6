import { create } from "zustand";
import { type JsonRecord, readNumber } from "#base/json";
import { readModel } from "#perspectives/process/models";
import { type AppContext, appContext, useAppContext } from "#shell/context";
import { openPerspective } from "#shell/perspective";
import { decisionKind } from "./decision-kind.ts";

export interface OpenDecision {
  /** As it was opened. The modeler holds the edits. */
  json: JsonRecord;
  /** Null for a model that isn't stored yet. */
  version: number | null;
  /** Where it was opened, so that it is never deployed into another tenant. */
  place: string;
}

const useOpened = create<{ decision: OpenDecision | null }>(() => ({ decision: null }));

const placeOf = ({ baseUrl, tenantId }: AppContext): string => `${baseUrl} ${tenantId}`;

export function useOpenDecision(): OpenDecision | null {
  const place = useAppContext(placeOf);
  return useOpened(({ decision }) => (decision?.place === place ? decision : null));
}

export const openDecision = (json: JsonRecord, version: number | null, place = placeOf(appContext())): void =>
  useOpened.setState({ decision: { json, version, place } });

export const closeDecision = (): void => useOpened.setState({ decision: null });

/** @param version by default the one that the model names */
export async function openStoredDecision(id: string, version?: number | null): Promise<void> {
  const place = placeOf(appContext());
  const json = await readModel(decisionKind, id);
  if (json) openDecision(json, version ?? readNumber(json.version), place);
}

/** Opens a stored model from another tab. */
export async function openDecisionTab(id: string): Promise<void> {
  await openStoredDecision(id);
  const tab = appContext().config.process.tabs.find(({ name }) => name === "decision_models");
  if (tab) openPerspective("process", tab.id);
}

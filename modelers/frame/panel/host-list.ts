import { use } from "react";
import { readList } from "#base/json";
import { success } from "#base/result";
import { useLoad } from "#modelers/kit";
import type { ModelRepository } from "../model-repository.ts";
import type { Modeler } from "../modeler.ts";
import { ModelerContext, useModeler } from "../modeler-context.ts";

/** The page globals that hold the provider functions a host has registered. */
type ProviderName =
  | "getNameSpacesFn"
  | "getFormsList"
  | "getFormContentById"
  | "getAclGroups"
  | "getAclInstances"
  | "getModelRepository";

type Provider = (...values: readonly string[]) => unknown;

/** Another modeler in the page may have replaced the global, so a modeler's own provider comes first. */
const providerOf = (name: ProviderName, modeler?: Modeler): Provider | undefined => {
  const value: unknown = modeler?.pageGlobals.get(name) ?? Reflect.get(globalThis, name);
  return typeof value === "function" ? (value as Provider) : undefined;
};

/** Calls a provider. Resolves to `undefined` if the host has registered none. */
export const callProvider = async (
  modeler: Modeler,
  name: ProviderName,
  ...values: readonly string[]
): Promise<unknown> => providerOf(name, modeler)?.(...values);

export const useHasProvider = (name: ProviderName): boolean =>
  providerOf(name, use(ModelerContext)) !== undefined;

export const useHostRepository = () =>
  providerOf("getModelRepository", useModeler())?.() as ModelRepository | undefined;

export interface HostList {
  /** `undefined` until the provider has answered once. */
  readonly rows: readonly unknown[] | undefined;
  /** Why the last attempt failed. */
  readonly problem?: string;
  retry(): void;
}

/** Each provider's last answer by argument, so that a remounted field shows its label while it reloads. */
const cache = new WeakMap<Provider, Map<string | undefined, readonly unknown[]>>();

/** Loads a list from one of the host's providers each time the component mounts. */
export function useHostList(name: ProviderName, argument?: string): HostList {
  // The access-list editor has no modeler around it.
  const provider = providerOf(name, use(ModelerContext));
  const { retry, ...state } = useLoad(async () => {
    if (!provider) return success([]);
    const rows = readList(await (argument === undefined ? provider() : provider(argument)));
    cache.set(provider, new Map(cache.get(provider)).set(argument, rows));
    return success(rows);
  }, [provider, argument]);
  const problem = state.status === "failed" ? state.reason : undefined;
  return { rows: provider ? cache.get(provider)?.get(argument) : [], problem, retry };
}

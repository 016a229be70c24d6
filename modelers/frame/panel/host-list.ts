import { useEffect, useState } from "react";
import { readList } from "#base/json";

/** Functions that hosts hand to a modeler, as the page globals that keep them. */
export type HostFunction =
  "getNameSpacesFn" | "getFormsList" | "getFormContentById" | "getAclGroups" | "getAclInstances";

type Answer = (...values: readonly string[]) => unknown;

const functionOf = (name: HostFunction): Answer | undefined => {
  const value = (globalThis as unknown as Record<string, unknown>)[name];
  return typeof value === "function" ? (value as Answer) : undefined;
};

/** Nothing if the host has given no such function. */
export const askHost = async (name: HostFunction, ...values: readonly string[]): Promise<unknown> =>
  functionOf(name)?.(...values);

export interface HostList {
  /** Nothing until the host has answered. */
  readonly rows: readonly unknown[] | undefined;
  readonly hasFailed: boolean;
  retry(): void;
}

/** What each function answered last, so that a field that appears again knows at once what its value is called. */
const lastRows = new WeakMap<Answer, Map<string | undefined, readonly unknown[]>>();

/** A list that only the host knows. It is asked anew whenever a field that needs it appears. */
export function useHostList(name: HostFunction, value?: string): HostList {
  const [attempt, setAttempt] = useState(0);
  const [outcome, setOutcome] = useState({ question: "", hasFailed: false });
  const ask = functionOf(name);
  const question = `${value} ${attempt}`;
  useEffect(() => {
    if (!ask) return;
    let isWanted = true;
    const settle = (hasFailed: boolean) => isWanted && setOutcome({ question, hasFailed });
    const keep = async () => {
      const rows = readList(await (value === undefined ? ask() : ask(value)));
      lastRows.set(ask, new Map(lastRows.get(ask)).set(value, rows));
    };
    keep().then(
      () => settle(false),
      () => settle(true),
    );
    return () => {
      isWanted = false;
    };
  }, [ask, value, question]);
  return {
    rows: ask ? lastRows.get(ask)?.get(value) : [],
    hasFailed: outcome.question === question && outcome.hasFailed,
    retry: () => setAttempt(attempt + 1),
  };
}

import { messageOf } from "#base/result";
import { serviceInjector } from "../base/config.ts";
import { LogService } from "../base/log-service.ts";

let lastScriptId = 0;

/** Connects documents with the scripts of their types. */
export const ScriptEngine = {
  /** The id under which scripts know the document. A document that is read back keeps its stored id. */
  attachScript(_document: object, storedId?: unknown): number {
    const id = typeof storedId === "number" ? storedId : lastScriptId + 1;
    lastScriptId = Math.max(lastScriptId, id);
    return id;
  },

  /** A script's failure is logged under `label` and doesn't reach the code that called back. */
  createWrappedCallback<Args extends unknown[], Result>(
    callback: (...args: Args) => Result,
    document: { scriptId: number; countErrors(): unknown },
    label: string,
  ): (...args: Args) => Result | undefined {
    return (...args) => {
      try {
        return callback(...args);
      } catch (error) {
        serviceInjector
          .get(LogService)
          .error(`Script ${document.scriptId} failed: ${messageOf(error)}`, label);
        return undefined;
      } finally {
        document.countErrors();
      }
    };
  },
};

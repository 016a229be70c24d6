import { messageOf } from "#base/result";
import { serviceInjector } from "../base/config.ts";
import { LogService } from "../base/log-service.ts";
import type { DocumentContext } from "./document-context.ts";

/** Fills fields from the values of others. */
export type DocumentScript = (document: DocumentContext) => void;

interface ScriptedDocument {
  docTypeName: string;
  scriptId: number;
  countErrors(): unknown;
}

const scripts = new Map<string, DocumentScript>();
const scheduled = new WeakSet<ScriptedDocument>();
let running: ScriptedDocument | undefined;
let lastScriptId = 0;

/** Connects documents with the scripts of their types. */
export const ScriptEngine = {
  /** A document type has one script. It runs when a document gets the type, and after each change of a trigger field. */
  register(docTypeName: string, script: DocumentScript): void {
    scripts.set(docTypeName, script);
  },

  /** Runs the script once the code that is changing the document has ended. What a script changes runs none. */
  schedule(document: ScriptedDocument, createContext: () => DocumentContext): void {
    const script = scripts.get(document.docTypeName);
    if (!script || document === running || scheduled.has(document)) return;
    scheduled.add(document);
    const run = ScriptEngine.createWrappedCallback(() => script(createContext()), document, "ScriptEngine");
    queueMicrotask(() => {
      scheduled.delete(document);
      run();
    });
  },

  /** The id under which scripts know the document. A document that is read back keeps its stored id. */
  attachScript(_document: object, storedId?: unknown): number {
    const id = typeof storedId === "number" ? storedId : lastScriptId + 1;
    lastScriptId = Math.max(lastScriptId, id);
    return id;
  },

  /** A script's failure is logged under `label` and doesn't reach the code that called back. */
  createWrappedCallback<Args extends unknown[], Result>(
    callback: (...args: Args) => Result,
    document: ScriptedDocument,
    label: string,
  ): (...args: Args) => Result | undefined {
    return (...args) => {
      const outer = running;
      running = document;
      try {
        return callback(...args);
      } catch (error) {
        serviceInjector
          .get(LogService)
          .error(`Script ${document.scriptId} failed: ${messageOf(error)}`, label);
        return undefined;
      } finally {
        running = outer;
        document.countErrors();
      }
    };
  },
};

import { CONFIG } from "#diagram/core";
import type { Editor } from "./editor.ts";

/** The extensions that an editor can load. */
export interface ExtensionDefinition {
  readonly extensions: readonly {
    readonly namespace: string;
    /** The namespace of the stencil set. */
    readonly extends: string;
    /** The path of the file; one without a leading "/" lies in the extensions folder. */
    readonly definition: string;
  }[];
}

/** Applies the extensions of these namespaces to the editor's stencil sets, as far as its definition knows them. */
export function loadSSExtensions(editor: Editor, namespaces: readonly string[]): void {
  for (const namespace of namespaces) {
    const extension = editor.ss_extensions_def?.extensions.find((each) => each.namespace === namespace);
    const stencilSet = extension && editor.getStencilSets().get(extension.extends);
    if (!stencilSet || stencilSet.extensions.has(namespace)) continue;
    const { definition } = extension;
    stencilSet.addExtension(
      definition.startsWith("/") ? definition : CONFIG.SS_EXTENSIONS_FOLDER + definition,
    );
    editor.handleEvents({ type: "stencilSetLoaded" });
  }
}

/** The namespace of the extension that every model gets without naming it. */
export const getExtensionForMetaData = (editor: Editor): string | undefined =>
  editor.ss_extensions_def?.extensions.find(
    (each) => editor.getStencilSets().has(each.extends) && each.namespace.endsWith("/meta#"),
  )?.namespace;

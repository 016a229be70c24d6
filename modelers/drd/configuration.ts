import type { DmnServiceConfig } from "#modelers/kit";

/** On when truthy; a missing switch is off. */
type Switches<Name extends string> = { readonly [Key in Name]?: boolean | number | string | null };

/** A host's configuration is used as it is, without merging in the defaults. */
export interface DrdModelerConfig
  extends DmnServiceConfig,
    Switches<"showSidePanels" | "showBanner" | "toolbar"> {
  readonly defaultNamespace?: string;
  readonly toolbarItems?: Switches<"showExport" | "showImport" | "showValidate" | "showHelp">;
  /** Only the two drop-down switches have an effect. */
  readonly modelProperties?: Switches<
    | "showName"
    | "showKey"
    | "showCategory"
    | "showNamespace"
    | "showNamespaceAsDropdown"
    | "showDescription"
    | "showDecision"
    | "showDecisionAsDropdown"
  >;
}

/** A namespace or a decision table that the host offers. */
export interface ProviderEntry {
  /** What the model stores. */
  readonly id: string;
  /** What the panel shows. */
  readonly name: string;
  /** A table's label for a decision that has none yet. */
  readonly display_name?: string;
}

export type Provider = () => Promise<readonly ProviderEntry[]>;

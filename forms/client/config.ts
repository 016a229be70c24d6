/** What an application hands to the forms client. */
import type { JsonRecord } from "#base/json";
import type { Facet, UploadAdapter } from "#forms/controls";
import type { ExportConfiguration } from "#forms/definition";
import type { CommonConfig } from "#forms/protocol";
import type { FormMetadata } from "./records.ts";

/** Sends one request, as `fetch` does. An answer with an error status resolves too. */
export type RequestFunction = (url: string, init: RequestInit) => Promise<Response>;

export interface FormClientConfig {
  /** The API base of the tenant. Without it the client works on local drafts only. */
  baseUrl?: string;
  /** Names the tenant whose drafts the client works on. It sees no drafts of another tenant. */
  tenant?: string;
  /** Added to every request to the forms service. */
  headers?: Record<string, string>;
  /** By default `fetch`. */
  request?: RequestFunction;
  /** Called for each answer with status 401; the operation still fails. */
  failedAuthenticationCallback?(failure: { status: number; reason: string }): void;
  /**
   * Asked before a loaded or created form replaces a draft with unsaved changes. With false the draft stays and is
   * the result. Without this function such a load fails, and `createForm` replaces the draft.
   */
  confirmReplaceDraft?(draft: FormMetadata): boolean | Promise<boolean>;
  commonConfig?: CommonConfig & ExportConfiguration;
  runtimeConfig?: RuntimeConfig;
  designConfig?: DesignConfig;
  /** The service's themes that the client offers beside the built-in ones, by name. */
  themes?: Record<string, ThemeConfig>;
  defaultThemeName?: string;
}

export interface ThemeConfig {
  /** By locale. */
  label: Record<string, string>;
  namespace?: string;
}

export interface DesignConfig {
  /** False: design changes reach the store only as checkpoints. */
  autoSave?: boolean;
  formCheckpointCount?: number;
  afterFormDesignChangeCallback?(): void;
  /** Called after each automatic save of a change. After a failure, the changes last only as long as the page. */
  afterAutoSaveCallback?(localReference: string, failure?: string): void;
}

export interface RuntimeConfig {
  controlConfig?: ControlConfig;
  afterFormDataChangeCallback?(
    localReference: string,
    propertyPath: string,
    oldValue: unknown,
    newValue: unknown,
  ): unknown;
  /** May answer with `{ qvOptions }`, which the drop-down then offers too. */
  beforeOpenDropdownInterceptor?(propertyPath: string, itemId: string): unknown;
  /** The user has typed a value, and not yet left the field. */
  onFormUnsavedChangesCallback?(localReference: string, propertyPath: string): unknown;
  afterPressCallback?(localReference: string, buttonName: string | undefined): unknown;
  afterAddRowCallback?(localReference: string, gridPath: string, rowId: string): unknown;
  afterDeleteRowCallback?(localReference: string, gridPath: string, rowId: string): unknown;
  /** Without it every upload fails. */
  uploadAdapter?: UploadAdapter;
  /** What a heading list can be filtered by. */
  getFacets?(propertyPath: string, itemId: string): Facet[] | Promise<Facet[]>;
}

export interface ControlConfig {
  /** Sources of users and groups, by key. */
  dataSource?: Record<string, DataSourceConfig>;
  dictionary?: DictionaryConfig;
}

export interface DataSourceConfig {
  /** In the addresses "$query" stands for the typed text or the id; the other members are expressions. */
  config?: Partial<Record<"uri" | "idUri" | "root" | "name" | "email" | "title", string>> & JsonRecord;
  errorCallback?(error: unknown): void;
}

/** Where the dictionaries are listed. */
export interface DictionaryListSource {
  uri?: string;
  /** An expression that selects the list in the answer. */
  dictionaryRoot?: string;
  errorCallback?(error: unknown): void;
}

export interface DictionaryConfig extends DictionaryListSource {
  /** With the placeholders {id}, {locale} and {query}. */
  valueSearchUri?: string;
  /** With the placeholders {id}, {value} and {locale}. */
  valueDetailUri?: string;
  root?: string;
}

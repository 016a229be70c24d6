/** The key of a grid row's id, in stored rows and in the rows that controls get. */
export const ROW_ID = "qz5mc-row-id";

/** The class of the option that stands for no value. */
export const EMPTY_OPTION_CLASS = "qz5mc-internal-empty-option";

/** Classes that rules put on a grid cell. */
export const HIDDEN_CELL_CLASS = "qz5mc-internal-hide";
export const DISABLED_CELL_CLASS = "qz5mc-internal-disable";

/** Stands for a reference to a model that doesn't exist. */
export const MISSING_ITEM = "qz5mc-internal-missing-item";

/** One entry of an option list. Users, groups and related models bring further members of their own. */
export interface Option {
  value: unknown;
  text: string;
  class?: string;
  [member: string]: unknown;
}

/** What a validator has found, as far as it says. Controls word it in the form's language. */
export interface ErrorCause {
  /** The entry of `errorCollection` that it explains. */
  message: string;
  keyword: string;
  params: Record<string, unknown>;
}

export interface PropertyErrors {
  errorCollection: string[];
  causes?: ErrorCause[];
  /** The entry of a repeating property; empty or absent for the property as a whole. */
  repeatIndex?: number | "";
}

export interface CellData {
  value: unknown;
  text: unknown;
  /** Empty, or the markers of hidden and disabled cells, separated by blanks. */
  class: string;
  errors?: PropertyErrors;
  options?: Option[];
  currencyCode?: string;
  /** The control type that a rule has chosen for this cell. */
  type?: string;
  additionalPropertyChanges?: Record<string, unknown>;
}

/** A grid row as controls get it: its id, and a cell under the property name of each column. */
export interface ReadOnlyRow {
  [ROW_ID]: string;
  [column: string]: CellData | string;
}

export interface SystemConfig {
  /**
   * The locale holds for this form alone, whose strings are those of its root's "data-locale". Otherwise it becomes
   * the locale of the page's other forms too.
   */
  hasOwnLocale?: boolean;
  currentLocale?: string;
  defaultLocale?: string;
  /** The locales that the host supports for formatting. */
  internationalization?: Record<string, { fallbackLocale?: string }>;
  numbers?: { maximumFractionDigits?: number; minimumFractionDigits?: number };
}

/**
 * Numbers show every decimal that people type, such as those of a rate or a coordinate, but not the error of binary
 * fractions. A field that rounded them would store that when somebody edits it.
 */
export const numberSettings = { maximumFractionDigits: 10 };

/** Settings for all controls of a form. */
export interface CommonConfig {
  masking?: { autoMaskTimeoutSeconds?: number };
  [setting: string]: unknown;
}

/** One control of a runtime definition, as a host gives it. Each control type says which further keys it reads. */
export interface ControlDefinition {
  type?: string;
  id?: string;
  propertyPath?: string;
  controls?: ControlDefinition[];
  [key: string]: unknown;
}

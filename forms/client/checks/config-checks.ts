/** The checks of the client's configuration and its sections. */
import { isNonEmptyString, isValidObject, isValidObjectOf } from "#forms/definition";
import { DEFAULT_COMMON_CONFIG } from "../form-client-utils.ts";
import {
  all,
  boolean,
  callable,
  check,
  mapOf,
  nonEmptyListOf,
  nonEmptyString,
  nullable,
  number,
  object,
  optional,
  type Problem,
  rule,
  string,
} from "./rules.ts";

/**
 * Shared by the optional hooks of all sections, so a change here loosens or tightens every one of
 * them.
 */
const callback = nullable(callable);
const hasOnlyStrings = (value: unknown) => isValidObjectOf(value, "string");

/**
 * Rule texts continue "must", as in "presets.name must match one of the default preset names". The
 * names are read from the defaults at each check and compared exactly, including case.
 */
const defaultPresetName = rule(
  (value) => DEFAULT_COMMON_CONFIG.controls.upload.presets.some(({ name }) => name === value),
  "match one of the default preset names",
);

const preset = all(
  rule(isValidObject, "be an array of objects"),
  object({
    name: all(nonEmptyString, defaultPresetName),
    extensions: nonEmptyListOf(rule(isNonEmptyString, "be an array of non-empty strings")),
  }),
);

/**
 * No level is optional: once a common configuration is given, it needs controls, upload and at
 * least one preset.
 */
const commonConfig = object({ controls: object({ upload: object({ presets: nonEmptyListOf(preset) }) }) });

/**
 * Keys of config are free but their values must be strings: { uri: 1 } under "people" is reported
 * at "people.config.uri".
 */
const dataSource = object({ config: optional(mapOf(string)), errorCallback: optional(callable) });

const controlConfig = object({ dataSource: optional(mapOf(dataSource)) });

const runtimeConfig = object({
  controlConfig: nullable(controlConfig),
  afterFormDataChangeCallback: callback,
  beforeOpenDropdownInterceptor: callback,
  onFormUnsavedChangesCallback: callback,
  afterPressCallback: callback,
  afterAddRowCallback: callback,
  afterDeleteRowCallback: callback,
  uploadAdapter: optional(object({ upload: callable })),
  getFacets: callback,
});

const designConfig = object({
  autoSave: nullable(boolean),
  formCheckpointCount: nullable(number),
  afterFormDesignChangeCallback: callback,
  afterAutoSaveCallback: callback,
});

/**
 * Theme names are free. The label is required, so { dark: {} } fails at "themes.dark.label", while
 * the namespace may be left out.
 */
const themes = mapOf(
  object({
    label: rule(hasOnlyStrings, "be an object with string values"),
    namespace: optional(nonEmptyString),
  }),
);

/**
 * Nullable and optional differ on null: it passes for commonConfig, but for runtimeConfig it gives
 * "runtimeConfig must be an object".
 */
const config = object({
  baseUrl: nullable(nonEmptyString),
  headers: nullable(rule(hasOnlyStrings, "be an object containing just string")),
  failedAuthenticationCallback: callback,
  commonConfig: nullable(commonConfig),
  runtimeConfig: optional(runtimeConfig),
  designConfig: optional(designConfig),
  themes: nullable(themes),
  tenant: nullable(nonEmptyString),
  request: optional(callable),
  confirmReplaceDraft: callback,
});

/**
 * The empty path lets messages start with the section's name. A value that isn't an object has no
 * field to name, hence the sentence of its own.
 */
export const isFormClientConfig = (value: unknown): Problem =>
  isValidObject(value) ? config(value, "") : "the configuration must be an object";
export const isFormClientCommonConfig = check(commonConfig, "commonConfig");
export const isFormClientRuntimeConfig = check(runtimeConfig, "runtimeConfig");
export const isFormClientDesignConfig = check(designConfig, "designConfig");
export const isFormClientControlConfig = check(controlConfig, "controlConfig");
export const isFormClientThemes = check(themes, "themes");
/**
 * The key serves as the path, so problems start with "people" and not with
 * "runtimeConfig.controlConfig.dataSource.people".
 */
export const isFormClientDataSourceKey = (key: string, value: unknown): Problem => dataSource(value, key);

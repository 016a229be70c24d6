/** Creates the root element of a form or dialog: the only module here that needs a page. The host defines the tags. */
import type { JsonSchema } from "#forms/definition";
import type { CommandHandler, CommonConfig, ControlDefinition, SystemConfig } from "#forms/protocol";
import { DEFAULT_THEME_NAME, type ThemeInformation, ThemeManager } from "#forms/themes";
import type { FormState } from "../form-state.ts";
import type { ItemModel, RuleDefinition } from "../records.ts";
import { initModelAndSchemas } from "./models.ts";

/** The controls, which lie in a later layer, declare these tags. */
type FormElement = HTMLElementTagNameMap["qz5mc-form-control"];
type DialogElement = HTMLElementTagNameMap["qz5mc-dialog"];

/** The caller attaches `root`, and stores `sendMessageToRuntime` in the hook of that name or in its own registry. */
export interface RuntimeInstance<Root = FormElement> {
  root: Root;
  sendMessageToRuntime: CommandHandler;
}

/**
 * The tuples are positional parameter lists, so their order is the calling contract: a form takes
 * `Form` and then `Settings`, while a dialog has `DialogParts` between them.
 */
type Form = [
  dataSource: string,
  itemId: string,
  model: ItemModel,
  config: ControlDefinition,
  cssClass: string | undefined,
  schema: JsonSchema,
];

type Settings = [
  rules?: RuleDefinition[],
  theme?: string,
  locale?: string,
  localisationFolder?: string,
  systemConfig?: SystemConfig,
  themeConfiguration?: ThemeInformation,
  defaultThemeInformation?: ThemeInformation,
  additionalSchemas?: JsonSchema[],
  commonConfig?: CommonConfig,
];

type DialogParts = [
  buttons: ControlDefinition[],
  closeInterceptor?: DialogElement["closeInterceptor"],
  dialogCompleteEventHandler?: EventListener,
];

export function createInstanceOfRuntime(
  state: FormState,
  ...args: [...Form, ...Settings]
): Promise<RuntimeInstance> {
  return initialize(state, document.createElement("qz5mc-form-control"), ...args);
}

/** The caller opens the dialog. */
export async function createInstanceOfDialog(
  state: FormState,
  ...args: [...Form, ...DialogParts, ...Settings]
): Promise<RuntimeInstance<DialogElement>> {
  const [
    source,
    itemId,
    model,
    config,
    cssClass,
    schema,
    buttons,
    closeInterceptor,
    onComplete,
    ...settings
  ] = args;
  const dialog = document.createElement("qz5mc-dialog");
  // Set only when given, so that the element otherwise keeps its own value. This and the buttons
  // are in place before `initialize` runs.
  if (closeInterceptor) dialog.closeInterceptor = closeInterceptor;
  // The list is copied, so later additions to the host's array don't reach the dialog; the button
  // objects themselves are shared.
  dialog.buttonConfig = [...buttons];
  const form: Form = [source, itemId, model, config, cssClass, schema];
  const instance = await initialize(state, dialog, ...form, ...settings);
  // Reached only once initialising has succeeded. The same handler serves both event types, so it
  // has to tell from the event whether the dialog is complete.
  if (onComplete) {
    dialog._dialogCompleteEventHandler = onComplete;
    for (const type of ["click", "keyup"]) dialog.addEventListener(type, onComplete);
  }
  return instance;
}

async function initialize<Root extends FormElement | DialogElement>(
  state: FormState,
  root: Root,
  ...args: [...Form, ...Settings]
): Promise<RuntimeInstance<Root>> {
  const [dataSource, itemId, model, config, cssClass, schema, ...settings] = args;
  // These defaults replace only `undefined`: an empty locale, for example, is passed on as it is.
  const [rules, theme = DEFAULT_THEME_NAME, locale = "en", folder = "./", systemConfig = {}, ...rest] =
    settings;
  const [themeConfiguration = {}, themes = {}, additionalSchemas, commonConfig = {}] = rest;
  // The merge works on `themes` itself, so a `defaultThemeInformation` object that the host passes
  // in is changed by it.
  ThemeManager.mergeThemeConfiguration(themes, themeConfiguration);
  // `classList.add` throws on empty names and on names with spaces, hence the split: " wide  tall
  // " gives "wide" and "tall", and a blank or absent class gives none.
  root.classList.add(...(cssClass?.match(/\S+/g) ?? []));
  Object.assign(root.dataset, { theme, itemId, locale, disabled: "false", readOnly: "false" });
  const sendMessageToRuntime = await root.initialize(
    (request) => state.receivedMessageFromRuntime(request),
    dataSource,
    systemConfig,
    folder,
    themes,
    commonConfig,
  );
  // Thrown before the model and schemas are registered, so an element that fails here leaves no
  // item behind in the state.
  if (!sendMessageToRuntime) throw new Error(`${root.localName} gave no entry for commands`);
  root.config = config;
  initModelAndSchemas(state, itemId, model, schema, additionalSchemas, rules);
  return { root, sendMessageToRuntime };
}

/*
 * Fills one object with the services of a designer and returns it. Services that work with others
 * are given that same object and reach them through it.
 */
import { BaseSchemaService, ConstraintsManager, FormSchemaManager } from "../schema/index.ts";
import {
  AvailableComponents,
  Commands,
  ComponentRegister,
  ConfigurationManager,
  type DesignerContext,
  type DesignerElement,
  FormClientAPIService,
  ItemManagerHelper,
  LocalizationService,
  Personalization,
  StringLocalizationHelper,
  Templates,
  Themes,
} from "../services/index.ts";

/** The services of one designer. They need no page, so designs can be built and tested without an element. */
export function createDesignerContext(designer?: DesignerElement): DesignerContext {
  // The cast hides that the object is still empty here. A constructor that reads the context at
  // once finds only what earlier lines assigned, so check that before moving a line.
  const context = { designer } as DesignerContext;
  context.strings = new StringLocalizationHelper();
  context.localizationService = new LocalizationService(context);
  context.configurationManager = new ConfigurationManager();
  context.personalization = new Personalization();
  context.themes = new Themes(context);
  context.templates = new Templates();
  context.commands = new Commands();
  context.componentRegister = new ComponentRegister(context);
  context.itemManagerHelper = new ItemManagerHelper(context);
  context.formClientAPIService = new FormClientAPIService(context);
  context.availableComponents = new AvailableComponents(context);
  // Gets a function, so the strings are looked up when it is called and not here, before the
  // element has asked for its language file.
  context.baseSchemaService = new BaseSchemaService(() =>
    context.strings.getLocalisationsForControl("schemaData"),
  );
  context.formSchemaManager = new FormSchemaManager(context);
  context.constraintsManager = new ConstraintsManager(context);
  return context;
}

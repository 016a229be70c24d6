/*
 * Builds a running form from a form definition, together with the documents that the preview can
 * show about it. The localized design becomes the runtime controls, and the localized schemas feed
 * a separate form host whose masking is handled by PreviewBackup. The host's requests for options
 * and for validation are answered here, through the designer element and the item manager helper.
 * The host has to be connected before the form control gets its configuration.
 */
import { setUploadAdapter } from "#forms/controls";
import {
  deepCopy,
  ExportJsonToRuntime,
  type FormDefinition,
  FormsCommon,
  getSchemaProperties,
} from "#forms/definition";
import { createFormHost, type ProblemRequest } from "#forms/items";
import { type ContextWith, PREVIEW_MODEL_ID } from "../services/index.ts";
import { isMasked, PREVIEW_ITEM_ID, PreviewBackup } from "./preview-backup.ts";

export type PreviewForm = Awaited<ReturnType<typeof createPreviewForm>>;

/** The form as it will run. It has an item manager of its own, so nothing in it reaches the design or its history. */
export async function createPreviewForm(
  context: ContextWith<
    "designer" | "strings" | "configurationManager" | "itemManagerHelper" | "formClientAPIService"
  >,
  form: FormDefinition,
) {
  const { formClientAPIService: service, itemManagerHelper: helper, configurationManager, strings } = context;
  const locale = service.getCurrentFormLocale();
  const design = service.getLocalizedDesign();
  const runtime = ExportJsonToRuntime.convertControlsToRuntime(design.controls, {
    controls: { upload: { presets: configurationManager.presetsForFileUpload() } },
  });
  const merged = FormsCommon.generateLocalizedSchemaDefinition(form, locale);

  // Copied because the defaults of masked properties are deleted below and the host works on these
  // schemas, while merged is shown unchanged in the schema view.
  const { schema = {}, additionalSchemas = [] } = deepCopy(merged);
  const properties = [schema, ...additionalSchemas]
    .flatMap(getSchemaProperties)
    .map(([, property]) => property);
  const maskedProperties = properties.filter(isMasked);
  // Without a default, a masked field starts without a value from its schema.
  for (const property of maskedProperties) delete property.default;

  const backup = new PreviewBackup();
  const host = createFormHost({ schema, additionalSchemas, itemId: PREVIEW_ITEM_ID, hooks: backup.hooks });
  // Options come from the designer element's getPreviewOptions. Without a designer, without that
  // method or without a result the list is empty.
  host.itemManager.fetchFromExternalReference = async (reference, path, _owner, event, query) => {
    const property = host.itemManager.getSchemaDefinitonByPropertyPath(path, PREVIEW_ITEM_ID)?.schemaRoot;
    return (await context.designer?.getPreviewOptions?.({ reference, property, locale, event, query })) ?? [];
  };
  host.itemManager.postMessageToClient = async ({ type, data }) => {
    // Validation is the one message answered here; other types get undefined.
    if (type !== "getProblemsInModelData") return undefined;
    const model = { ...(data as ProblemRequest).model, id: PREVIEW_MODEL_ID };
    // Prefers the schema that the host holds at the time of the request and falls back to the one
    // it was created with.
    const current = host.itemManager.rootSchemas[PREVIEW_ITEM_ID] ?? schema;
    return helper.validateModelData(current, PREVIEW_ITEM_ID, additionalSchemas, model);
  };

  const root = document.createElement("qz5mc-form-control");
  Object.assign(root.dataset, { itemId: PREVIEW_ITEM_ID, locale });
  host.connect(
    await root.initialize(
      host.handleRequest,
      host.dataSource,
      helper.getSystemConfig(helper.getReaderRegion()),
      strings.getLocalisationFolder(),
      {},
      context.designer?.commonConfig,
    ),
  );
  // Takes the first top-level control as the root, or the whole runtime definition if there is
  // none.
  root.config = deepCopy(runtime.controls?.[0] ?? runtime);
  // A previewed upload keeps its files to itself.
  setUploadAdapter(root, { upload: async () => {} });

  return {
    root,
    hasMaskedFields: maskedProperties.length > 0,
    // Binds the host, so the window can switch masking without knowing about the backup or the
    // item manager.
    setClearMode: (isClear: boolean) => backup.setClearMode(host, isClear),
    /** What the schema and definition views show, by action name. */
    documents: {
      model: FormsCommon.generateLocalizedModelSchemaDefinition(form, locale),
      form: FormsCommon.generateLocalizedFormSchemaDefinition(form, locale),
      merged,
      design,
      runtime,
    } as Record<string, unknown>,
  };
}

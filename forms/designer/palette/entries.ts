/** What the sections of the palette offer, and the controls that an entry becomes. */
import {
  ControlConfigBuilder,
  type ControlModel,
  type DesignControl,
  findSchemaOfProperty,
  isBindableName,
  isEncrypted,
  isPropertyTypeSupported,
  isRequired,
  isValidObject,
  type JsonSchema,
  withoutEncrypted,
} from "#forms/definition";
import { joinPath, ROW_ID } from "#forms/protocol";
import { getControlImageCSS } from "../base/index.ts";
import { createControls, GhostControlType, getFreePropertyName, updateModelIds } from "../canvas/index.ts";
import { completeContainer } from "../controls/index.ts";
import { formatNameFromFileName } from "../schema/index.ts";
import {
  type ContextWith,
  type DesignerContext,
  type FacetName,
  FormSchemaManager,
} from "../services/index.ts";

export interface Entry {
  text: string;
  /** The control type, the template's name or the property's path. */
  value: string;
  imageCss: string;
  width?: string;
  /** A template's description. */
  extendedInformation?: string;
  /** The values that the models section filters by, but `inUse`. */
  facets?: Partial<Record<FacetName, string | boolean>>;
  /** Only for a folder. */
  children?: Entry[];
  /** Absent for a folder. */
  type?: GhostControlType;
  /** Adds new models to the item manager. `newPaths` are the properties that the same drag has made so far. */
  createModels?(newPaths: Set<string>): ControlModel[];
}

/** By data type or type, where the name isn't the type itself. */
const rootNames: Record<string, string | undefined> = {
  "check-box": "checkbox",
  date: "date",
  "text-box": "text",
  integer: "integer",
  numeric: "integer",
  bigint: "integer",
  number: "number",
  decimal: "number",
  currency: "currency",
  "richtext-editor": "rich_text",
  "select-box": "selectbox",
  "combo-box": "combobox",
  "simple-list": "checkbox_group",
  table: "data_grid",
  "text-area": "textarea",
  upload: "file_upload",
  "user-control": "user",
};

export function loadStandardComponents(context: DesignerContext): Entry[] {
  const { availableComponents, configurationManager } = context;
  return availableComponents.components
    .filter(({ runtime }) => configurationManager.isControlToBeShown(runtime.type, runtime.dataType))
    .map(({ runtime }, _, all) => ({
      // The integers share a name, as do number and decimal.
      text:
        (all.some(
          (other) => other.runtime !== runtime && other.runtime.displayName === runtime.displayName,
        ) &&
          getDataTypeName(context, runtime.dataType)) ||
        runtime.displayName,
      value: runtime.type,
      imageCss: getControlImageCSS(runtime),
      width: "80px",
      type: GhostControlType.COMPONENT,
      createModels(newPaths) {
        const control = createComponent(context, runtime, newPaths);
        createControls(context, [control]);
        // Its ghost shows the first pane.
        completeContainer(context, control);
        return context.itemManagerHelper.getAllModelsThatBelongToContainer(control.id);
      },
    }));
}

export function loadStandardTemplates(context: DesignerContext): Entry[] {
  return context.templates.loadTemplates().map((template) => ({
    text: template.name,
    value: template.name,
    imageCss: getControlImageCSS({ type: template.rootElementType }),
    extendedInformation: template.description,
    type: GhostControlType.TEMPLATE,
    createModels: () => updateModelIds(context, template).models,
  }));
}

/** The properties that a control can edit. Those of an object, or of a table's rows, lie in a folder. */
export function loadModelProperties(context: DesignerContext, schema: JsonSchema | undefined): Entry[] {
  const { availableComponents: catalogue, formClientAPIService: service } = context;
  const { excludeEncryptedFields } = context.configurationManager.mainWindow.controlPalette;
  const isOfForm = schema === service.getSchema();
  const schemas = service.additionalSchemas.map((other) =>
    excludeEncryptedFields ? withoutEncrypted(other) : other,
  );

  /** `holders` ends with the schema to list; one that refers to itself is listed once. */
  const list = (holders: JsonSchema[], parent: string): Entry[] =>
    Object.entries(holders.at(-1)?.properties ?? {}).flatMap(([name, property]) => {
      const isUsable = isValidObject(property) && isBindableName(name) && name !== ROW_ID;
      if (!isUsable || (excludeEncryptedFields && isEncrypted(property))) return [];
      const path = joinPath(parent, name);
      const text = service.getLocalizedSchemaPropertyObject(service.getCurrentFormLocale(), path)?.title;
      const names = { text: text ?? property.title ?? name, value: path };
      const inner = findSchemaOfProperty(property, schemas);
      const children = inner && !holders.includes(inner) ? list([...holders, inner], path) : [];
      const folders = children.length > 0 ? [{ ...names, imageCss: "", children }] : [];
      if (!isPropertyTypeSupported(property, schemas))
        return property.type === "array"
          ? []
          : folders.map((folder) => ({ ...folder, facets: { typeOf: "OBJECT" } }));

      const holder = holders.at(-1);
      const createControl = () =>
        catalogue.getControlFromSchemaProperty(
          path,
          property,
          isRequired(holder, name),
          holder?.$id ?? schema?.$id,
          schemas,
        );
      const control = createControl();
      const entry: Entry = {
        ...names,
        imageCss: getControlImageCSS(control.runtime),
        type: GhostControlType.PROPERTY,
        facets: {
          required: control.runtime.required,
          readonly: catalogue.isReadOnly(control),
          repeating: catalogue.isRepeating(control),
          typeOf: String(property.type).toUpperCase(),
          controlType: getControlTypeKey(catalogue.getControlTypeAndDataType(property)),
        },
        createModels() {
          const control = createControl();
          if (!isOfForm) adoptAttribute(context, control, property);
          return createPropertyModels(context, control);
        },
      };
      return [entry, ...folders];
    });
  return schema ? list([schema], "") : [];
}

type ControlKind = Pick<DesignControl["runtime"], "type" | "dataType">;

/** Such as "TEXTBOXINTEGER". */
export const getControlTypeKey = ({ type, dataType = "" }: ControlKind): string =>
  (type + dataType).replace("-", "").toUpperCase();

/** The name of a numeric data type. */
export function getDataTypeName(
  { availableComponents }: ContextWith<"availableComponents">,
  dataType = "",
): string | undefined {
  const { integer, bigInteger: bigint, numeric, number, decimal, currency } = availableComponents.localeData;
  const names: Record<string, string | undefined> = { integer, bigint, numeric, number, decimal, currency };
  return names[dataType];
}

/** A new control, bound to the first free property of the form `text_1`, `text_2` and so on. */
function createComponent(context: DesignerContext, kind: ControlKind, newPaths: Set<string>): DesignControl {
  const control = context.availableComponents.getControlByType(kind.type, kind.dataType).getConfig();
  const { runtime } = control;
  if (runtime.type === "link" || runtime.type === "label") runtime.propertyPath = control.id;
  if (!FormSchemaManager.isPropertyPathSupported(runtime.type)) return control;
  runtime.propertyPath = getFreePropertyName(context, getRootPropertyName(control), newPaths);
  newPaths.add(runtime.propertyPath);
  return control;
}

/** From the label, unless that has letters that a name can't have. */
function getRootPropertyName({ runtime }: DesignControl): string {
  const name = formatNameFromFileName(runtime.label?.text ?? runtime.displayName);
  if (name && !name.endsWith("_") && !name.includes("__")) return name;
  return rootNames[runtime.dataType ?? ""] ?? rootNames[runtime.type] ?? formatNameFromFileName(runtime.type);
}

/**
 * The attributes that a host supplies needn't be in the form's model. The form then gets a property of its own with
 * the attribute's definition, which all controls of the attribute share.
 */
function adoptAttribute(context: DesignerContext, control: DesignControl, keywords: JsonSchema): void {
  const { formClientAPIService: service, formSchemaManager } = context;
  const { runtime } = control;
  formSchemaManager.synchronize();
  const { schemaProperty, schemaId = "" } = service.getSchemaPropertyObject(runtime.propertyPath, true);
  const own = formSchemaManager.getPropertyModel(runtime.propertyPath)?.data.state.keywords;
  const present = schemaProperty ?? own;
  const isOther = present !== undefined && present.type !== keywords.type;
  runtime.schemaId = schemaProperty && !isOther ? schemaId : "";
  if (isOther) runtime.propertyPath = getFreePropertyName(context, runtime.propertyPath, new Set());
  const nothing = { keywords: {}, localizations: {} };
  const snapshot = { state: nothing, model: { keywords, localizations: {} } };
  formSchemaManager.restoreSnapshot(control, snapshot, new Map());
}

function createPropertyModels(context: DesignerContext, control: DesignControl): ControlModel[] {
  // A table makes its own delete column when it lands.
  const columns = context.availableComponents
    .extractChildControls(control)
    .filter((column) => !ControlConfigBuilder.isDeleteColumn(column));
  for (const { runtime } of [control, ...columns]) {
    // The schema has the limits; those of the catalogue would refuse negative numbers.
    delete runtime.minValue;
    delete runtime.maxValue;
  }
  return createControls(context, [control, ...columns]);
}

import type { ScriptService } from "./script-service.ts";

export type ParameterType = "json" | "boolean" | "numeric" | "text";

export interface ScriptOperation {
  description: string;
  parameters: readonly { name: string; paramType: ParameterType }[];
}

const parameter = (paramType: ParameterType) => (name: string) => ({ name, paramType });
const json = parameter("json");
const boolean = parameter("boolean");
const numeric = parameter("numeric");
const text = parameter("text");

const operation = (description: string, ...parameters: ScriptOperation["parameters"]): ScriptOperation => ({
  description,
  parameters,
});

/** Operations of the forms client take one object; the text names its members, optional ones with "?". */
const ofForms = (description: string, members: string) =>
  operation(members ? `${description} Members: ${members}.` : description, json("parameters"));

const formName = "definitionId, or namespace and name";

/** What the components offer by script, as far as the app uses it. */
const catalogue: Record<ScriptService["key"], Record<string, ScriptOperation>> = {
  forms: {
    createForm: ofForms(
      "Creates a local draft from a schema.",
      "namespace, name, displayName, description, schema, versionLabels?, defaultLocale?, localizations?, gridColumnCount?, formColumnCount?",
    ),
    loadForm: ofForms(
      "Loads a form into a local draft.",
      `${formName}; versionId?, versionLabel?, status?, locale?, readOnly?`,
    ),
    loadFormVersion: ofForms("Loads one version into a local draft.", "definitionId, versionId, locale?"),
    getForm: ofForms("Reads a local draft.", "localReference"),
    listLocalForms: ofForms("Lists local drafts.", "namespace?, name?, versionLabel?"),
    listRemoteForms: ofForms(
      "Lists the forms of the service.",
      "namespace?, name?, versionLabel?, status?, locale?, size?, offset?, sortBy?",
    ),
    updateForm: ofForms("Changes a local draft.", "localReference, form"),
    findNewerForm: ofForms("Looks whether the service has a newer version than a draft.", "localReference"),
    saveForm: ofForms("Saves a local draft to the service.", "localReference, replacedUpdateTime?, asNew?"),
    publishForm: ofForms("Publishes a saved form.", "localReference or definitionId"),
    deleteForm: ofForms("Deletes a draft and its unpublished version.", "localReference"),
    deleteLocalForm: ofForms("Deletes a local draft.", "localReference, deleteRemote?, force?"),
    deleteRemoteForm: ofForms(
      "Deletes a form of the service.",
      `${formName}; versionId or allVersions, force?, deleteLocal?`,
    ),
    exportForm: ofForms("Returns a draft as an export file.", "localReference"),
    preImportFormCheck: ofForms("Checks a form before it is imported.", "form, namespace?, name?, saveForm?"),
    importForm: ofForms("Imports an export file.", "form, namespace?, name?, saveForm?"),
    editForm: ofForms("Opens a draft in the designer.", "localReference, htmlElementId, themeName?"),
    setForm: ofForms("Keeps the designer's changes as a checkpoint.", "htmlElementId, displayName?"),
    resetForm: ofForms("Restores a checkpoint of the designer.", "htmlElementId, timestamp?"),
    setDesignerLocale: ofForms("Changes the form language of a designer.", "htmlElementId, locale"),
    disposeDesigner: ofForms("Releases a designer.", "htmlElementId"),
    renderForm: ofForms(
      "Shows a form to fill in.",
      "localReference, htmlElementId, formData?, themeName?, isDisabled?, isReadOnly?, useFormLocale?, isMasked?",
    ),
    setRuntimeTheme: ofForms("Changes the theme of a shown form.", "htmlElementId, themeName"),
    setRuntimeLocale: ofForms("Changes the language of a shown form.", "htmlElementId, locale"),
    setFormDisabled: ofForms("Disables or enables a shown form.", "htmlElementId, isDisabled"),
    setFormReadOnly: ofForms("Makes a shown form read-only or editable.", "htmlElementId, isReadOnly"),
    getFormData: ofForms(
      "Reads what was filled in.",
      "htmlElementId, keepMaskedValues, keepMissingFields?, validateMissingFields?, triggerFormValidation?",
    ),
    setFormData: ofForms(
      "Fills in a shown form.",
      "htmlElementId, formData, keepCurrentFormData?, ignoreSchemaDefaults?",
    ),
    getIncludedFields: ofForms("Lists the fields that a draft shows.", "localReference"),
    dispatchFormAction: ofForms(
      "Sends an action to a shown form.",
      "htmlElementId or localReference, type, propertyPath, repeatIndex?, errorMessage?",
    ),
    disposeRuntime: ofForms("Releases a shown form.", "htmlElementId"),
    saveAcl: ofForms("Saves an access list to the service.", "localReference"),
    listLocalAcls: ofForms("Lists local access lists.", "name?, shared?"),
    listRemoteAcls: ofForms(
      "Lists the access lists of the service.",
      "name?, shared?, size?, offset?, sortBy?",
    ),
    loadAcl: ofForms("Loads an access list into a local draft.", "id, or name and shared?"),
    updateAcl: ofForms("Changes a local access list.", "localReference, acl"),
    deleteLocalAcl: ofForms("Deletes a local access list.", "localReference, deleteRemote?"),
    deleteRemoteAcl: ofForms(
      "Deletes an access list of the service.",
      "id, or name and shared?; deleteLocal?",
    ),
    listThemes: ofForms(
      "Lists the themes of the service.",
      "namespace?, name?, versionLabel?, status?, locale?, size?, offset?, sortBy?",
    ),
  },
  viewer: {
    setHttpHeaders: operation("Sets the headers of the viewer's own requests.", json("headers")),
    setFeatureOptions: operation("Switches features of the viewer.", json("options")),
    setSearchHost: operation("Sets the address of the search service.", text("host")),
    setSearchApiPrefix: operation("Sets the path of the search service.", text("prefix")),
    setMarkupHost: operation("Sets the address of the markup service.", text("host")),
    setPublishingHost: operation("Sets the address of the publication service.", text("host")),
    setLayout: operation("Arranges the viewer's tools.", json("layout")),
    addPublication: operation(
      "Shows a complete publication.",
      json("publication"),
      boolean("show"),
      text("markupId"),
    ),
    addCsrDocBySource: operation(
      "Shows a document by its address.",
      text("source"),
      text("mimeType"),
      text("fileName"),
      json("origins"),
      boolean("show"),
      text("markupId"),
    ),
    clearAllPublications: operation("Removes all publications."),
    clearViewer: operation("Empties the viewer.", boolean("unmount")),
    enableMarkups: operation("Loads the markup tools."),
    compare: operation(
      'Shows the differences between two complete publications, as "text" or "graphical".',
      json("first"),
      json("second"),
      text("mode"),
      json("markupIds"),
    ),
    search: operation("Searches the open documents, and shows the hits.", text("term")),
  },
  capture: {
    init: operation("Prepares the widget for a language.", text("culture")),
    setData: operation("Loads documents.", json("documents")),
    activateDocument: operation("Goes to a document.", text("target"), numeric("index")),
    activatePage: operation("Goes to a page of the document.", text("target"), numeric("index")),
    setPages: operation("Delivers page images that the widget asked for.", json("pages")),
    activateField: operation("Selects a field.", text("field")),
    activateCell: operation("Selects a table cell.", text("column"), numeric("row")),
    deactivateField: operation("Ends the selection."),
    autoCompleteTable: operation("Completes a table from a row on.", text("table"), numeric("row")),
    insertTableRows: operation("Inserts table rows.", text("table"), numeric("firstRow"), numeric("count")),
    deleteTableRows: operation("Deletes table rows.", text("table"), numeric("firstRow"), numeric("count")),
    clearData: operation("Empties the widget."),
    enableZur: operation("Highlights suggestions.", boolean("on")),
    enableHighlightCaptured: operation("Highlights captured values.", boolean("on")),
    showFilmstrip: operation("Places the filmstrip.", text("position")),
  },
};

export const findScriptOperation = (service: string, name: string): ScriptOperation | undefined =>
  (catalogue as Record<string, Record<string, ScriptOperation> | undefined>)[service]?.[name];

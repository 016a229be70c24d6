/*
 * Edits the allowed values of one property in a modal form and writes them to the form schema when
 * the dialog closes. The constructor reads the stored settings into a draft and keeps a deep copy
 * of it; the dialog then edits the draft in place. On closing, blank rows are dropped and the
 * draft is compared with the copy, which leads to no change, to an error that keeps the dialog
 * open, or to an update. Outside the default locale the values are read-only and rows can't be
 * added or deleted, so there only the texts and the kind of list can change.
 */
import { html } from "lit-html";
import { newHexId } from "#base/id";
import { readList, readRecord } from "#base/json";
import {
  type DesignControl,
  deepCopy,
  getValueType,
  isComboBox,
  isEqualObjects,
  type JsonSchema,
} from "#forms/definition";
import { type ControlDefinition, DELETE_ACTION, ROW_ID } from "#forms/protocol";
import {
  getSchemaForDataType,
  type PropertyOption,
  type PropertySettings,
  schemaIdOf,
} from "../schema/index.ts";
import type { ContextWith } from "../services/index.ts";
import {
  createButton,
  createDraftDialog,
  type DraftDialog,
  renderWarning,
  tallDialog,
} from "./draft-dialog.ts";

type Context = ContextWith<
  "designer" | "strings" | "itemManagerHelper" | "formClientAPIService" | "formSchemaManager"
>;

const TOGGLE_ID = "b601c6cf93ba496a8b9dc082fa0a4494";
/**
 * Stays the same when the table's definition is rebuilt, since #toggleEnumType looks the component
 * model up by it.
 */
const TABLE_ID = "cd394b3e6e7204fc5b0b2f3741a7d8c99";
/**
 * Joins the `$ref` of the array's items to the `$id` of the additional schema, so both must use
 * this one constant.
 */
const rowSchemaId = schemaIdOf("designer/1.0.0", "qvOptions");

/**
 * Edits the allowed values of a control's property. Closing stores them as one undoable change, and resolves the
 * promise; the caller then shows the default again, which may have other choices or be reset.
 */
export function openOptionsDialog(context: Context, config: DesignControl): Promise<void> {
  return new AddOptions(context, config).open();
}

type Draft = {
  /** On: values with texts. Off: plain values. The rows keep their texts either way until the dialog closes. */
  qvOptionsToggle: boolean;
  /**
   * The row id is made on opening and taken off again by toSettings, so it never reaches the
   * schema. A value or text may be missing while a row is being filled in.
   */
  qvOptions: (Partial<PropertyOption> & { [ROW_ID]: string })[];
};

/**
 * One instance serves one opening: the draft, its copy and the locale flag are all taken in the
 * constructor.
 */
class AddOptions {
  readonly #context: Context;
  readonly #config: DesignControl;
  readonly #draft: Draft;
  readonly #initial: Draft;
  readonly #isDefaultLocale: boolean;

  constructor(context: Context, config: DesignControl) {
    this.#context = context;
    this.#config = config;
    this.#isDefaultLocale = context.formClientAPIService.isCurrentLocaleDefaultLocale();
    const { qvOptions, qvEnum } = context.formSchemaManager.getSettings(config);
    // A plain list wins over options when it has entries. A qvEnum of [1, 2] gives the rows 1/"1"
    // and 2/"2" with the toggle off, so turning it on shows texts at once. With both lists empty,
    // the toggle starts on and the table has no rows.
    const rows = qvEnum.length > 0 ? qvEnum.map((value) => ({ value, text: String(value) })) : qvOptions;
    this.#draft = {
      qvOptionsToggle: qvEnum.length === 0,
      qvOptions: rows.map((row) => ({ ...row, [ROW_ID]: newHexId() })),
    };
    // Has to be a deep copy: the form writes into the draft's own rows, and a shared row would
    // make every edit look like no change.
    this.#initial = deepCopy(this.#draft);
  }

  async open(): Promise<void> {
    const { formSchemaManager, strings } = this.#context;
    const { qvMaxLength } = formSchemaManager.getSettings(this.#config);
    // Later spreads win over earlier ones. A missing or zero qvMaxLength adds no key, and the
    // model check adds one only if the model has a list to compare with.
    const value = {
      ...getSchemaForDataType(this.#valueType, false),
      ...(qvMaxLength && { qvMaxLength }),
      ...this.#getModelCheck(),
    };
    const form: DraftDialog = await createDraftDialog(this.#context, {
      itemId: "options",
      cssClass: "kzrd-options-window",
      data: this.#draft,
      schema: {
        type: "object",
        properties: {
          qvOptionsToggle: { type: "boolean" },
          qvOptions: { type: "array", items: { $ref: rowSchemaId }, qvUniqueItemProperties: ["value"] },
        },
      },
      additionalSchemas: [
        {
          $id: rowSchemaId,
          type: "object",
          required: ["value"],
          properties: { value, text: { type: "string" } },
        },
      ],
      controls: [this.#getToggle(), this.#getTable()],
      buttons: [createButton("close", strings.getLocalisationsForControl("general").close)],
      // `form` is already assigned when this runs, because the dialog can't close before it is
      // opened further down.
      beforeClose: () => this.#addOptionsClosed(form),
    });
    // An error shown by a failed attempt to close is out of date after the next edit, so each
    // change hides it.
    form.itemManager.afterValueChangeCallback = (path) => {
      form.dialog.hideError();
      if (path === "qvOptionsToggle") this.#toggleEnumType(form);
    };
    form.dialog.headerContent = this.#renderHeader();
    await form.open(this.#strings.options, `width: 720px; ${tallDialog}`);
  }

  /**
   * Columns and header text both depend on the toggle, so they are built anew from the draft.
   * Hiding the text column doesn't touch the texts in the rows.
   */
  #toggleEnumType({ dialog }: DraftDialog): void {
    const table = dialog.getComponentModel(TABLE_ID);
    if (table) table.config = this.#getTable();
    dialog.headerContent = this.#renderHeader();
    dialog.update();
  }

  async #addOptionsClosed({ itemManager, itemId, validate }: DraftDialog): Promise<void> {
    const draft = this.#draft;
    // Only null, undefined and "" count as blank, so 0 and false stay. With the toggle on, a row
    // with a text but no value is kept too, and the required value then fails validation; with it
    // off, the text can't be seen and the row goes.
    const rows = draft.qvOptions.filter(
      ({ value, text }) => (value ?? "") !== "" || (draft.qvOptionsToggle && text),
    );
    if (rows.length < draft.qvOptions.length)
      await itemManager.setValueInModel("qvOptions", rows, {}, itemId);
    // Compared after the blank rows are gone, so adding an empty row and closing stores nothing.
    if (isEqualObjects(draft, this.#initial)) return;
    // The values can be edited only in the default locale, so only there are they checked.
    if (this.#isDefaultLocale && (await validate()).length > 0)
      throw new Error(this.#strings.fixBeforeClosing);

    const { formSchemaManager, formClientAPIService } = this.#context;
    // Shared by both updates below, so that undo takes them back together.
    const transactionId = newHexId();
    // The kind of list is the same in all locales.
    if (!this.#isDefaultLocale && draft.qvOptionsToggle !== this.#initial.qvOptionsToggle) {
      // The texts of the initial rows fit here in either direction. Turned off, toSettings leaves
      // them out. Turned on, the rows came from a plain list, so "a" becomes the option "a" with
      // the text "a", while the texts typed in the dialog go into the second update.
      const untranslated = toSettings({ ...this.#initial, qvOptionsToggle: draft.qvOptionsToggle });
      await formSchemaManager.updateProperty(
        this.#config,
        untranslated,
        transactionId,
        formClientAPIService.getDefaultLocale(),
      );
    }
    await formSchemaManager.updateProperty(this.#config, toSettings(draft), transactionId);
  }

  /** The form can leave out values of the model's list, but not add any. */
  #getModelCheck(): JsonSchema {
    const model = this.#model;
    // A combo box or a model without values gets no check. For the values "a" and "b" the
    // expression becomes `list contains(["a","b"], ?)`, with the tested value in place of the
    // question mark.
    const values = model?.qvEnum ?? readList(model?.qvOptions).map((option) => readRecord(option).value);
    if (!Array.isArray(values) || values.length === 0 || isComboBox(model)) return {};
    const { notFoundUpdateSchema } = this.#context.strings.getLocalisationsForControl("propertiesPane");
    const isInModel = { type: "feel", expression: `list contains(${JSON.stringify(values)}, ?)` };
    return { qvExpressions: { message: notFoundUpdateSchema, constraints: { isInModel } } };
  }

  /** A form schema can replace the model's list, but not take its keyword away. */
  #getToggle(): ControlDefinition {
    const { strings } = this.#context;
    // Even an empty list in the model disables the toggle, since an array is truthy.
    const model = this.#model;
    return {
      type: "toggle-switch",
      id: TOGGLE_ID,
      propertyPath: "qvOptionsToggle",
      label: {
        text: strings.getLocalisationsForControl("propertiesPane").useLabelsForOptions,
        position: "row-reverse",
      },
      disabled: Boolean(model?.qvEnum ?? model?.qvOptions),
    };
  }

  #getTable(): ControlDefinition {
    const general = this.#context.strings.getLocalisationsForControl("general");
    const { value, valueText, text } = this.#strings;
    const column = (name: string, label: string, more?: ControlDefinition) => ({
      type: "text-box",
      id: name,
      propertyPath: `qvOptions.${name}`,
      label: { text: label },
      ...more,
    });
    const hasTexts = this.#draft.qvOptionsToggle;
    const fields = [
      column("value", hasTexts ? value : valueText, {
        dataType: this.#valueType,
        readOnly: !this.#isDefaultLocale,
      }),
      ...(hasTexts ? [column("text", text)] : []),
    ];
    const deleteButton = column(DELETE_ACTION, general.delete, {
      type: "image-button",
      backgroundImage: "qz5mc-delete-button",
    });
    const actions = this.#isDefaultLocale ? [{ width: 12, controlData: deleteButton }] : [];
    // The fields share what the delete column leaves. In the default locale that is (100 - 12) / 2
    // = 44 each with texts and 88 without; in others, 50 each or 100.
    const width = (100 - 12 * actions.length) / fields.length;
    return {
      type: "table",
      id: TABLE_ID,
      propertyPath: "qvOptions",
      title: { show: false, text: this.#strings.options },
      allowAdd: this.#isDefaultLocale,
      noRecordsFoundMessage: general.noRecordsMessage,
      columns: [...fields.map((controlData) => ({ width, controlData })), ...actions],
    };
  }

  #renderHeader(): unknown {
    if (this.#isDefaultLocale) return undefined;
    const { options, addOptionsWarningNonDefaultLocale, addEnumsWarningNonDefaultLocale } = this.#strings;
    const warning = this.#draft.qvOptionsToggle
      ? addOptionsWarningNonDefaultLocale
      : addEnumsWarningNonDefaultLocale;
    const style = "margin-inline-start: auto; font-size: 13px; font-weight: normal;";
    return html`<label>${options}</label>${renderWarning(warning, "add-options-non-default-locale-warning", style)}`;
  }

  get #model(): JsonSchema | undefined {
    const { propertyPath } = this.#config.runtime;
    return this.#context.formSchemaManager.getModelSchemaProperty(propertyPath)?.keywords;
  }

  /**
   * Gives both the schema of a value and the data type of its column, which have to agree.
   */
  get #valueType(): string {
    return getValueType(this.#context.formSchemaManager.getMergedProperty(this.#config));
  }

  get #strings() {
    return this.#context.strings.getLocalisationsForControl("optionsEditor");
  }
}

/** An option without a text shows its value. */
function toSettings({ qvOptionsToggle, qvOptions: rows }: Draft): Partial<PropertySettings> {
  // Returns one of the two keys, never both. The texts are lost at this point, not when the toggle
  // is turned off.
  if (!qvOptionsToggle) return { qvEnum: rows.map(({ value }) => value) };
  // Other keys of an option are carried over unchanged. A value of 5 with an empty text is stored
  // with the text "5".
  return {
    qvOptions: rows.map(({ [ROW_ID]: id, value, text, ...rest }) => ({
      ...rest,
      value,
      text: text || String(value),
    })),
  };
}

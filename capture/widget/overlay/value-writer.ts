import {
  type CaptureDocument,
  DocumentNode,
  type FieldNavigator,
  FieldValidation,
  type FormValidator,
  type PageNode,
  type PageRectangle,
} from "#capture/library";
import type { PageControlService } from "../page/page-control-service.ts";
import type { TableService } from "../page/table-service.ts";
import { log } from "../services.ts";
import { type BusinessEntity, mapEntity } from "./business-entities.ts";
import { SelectedField } from "./selected-field.ts";

/** What picking on a page needs besides the page. The defaults are the widget's. */
export interface PickingOptions {
  navigator: FieldNavigator;
  formValidator: FormValidator;
  tableService: TableService;
  /** Also writes a text that the field can't take. Off by default. */
  allowInvalidDataSelection?: boolean;
  /** Off by default. */
  showDeleteRowsBelow?: boolean;
  /** When false, a filled table grows by a row, and the column band always shows. */
  widgetMode?: boolean;
}

/** Writes picked values into a document. Locations are in page coordinates. */
export class ValueWriter {
  constructor(
    private readonly page: PageNode,
    private readonly document: CaptureDocument,
    private readonly controls: PageControlService,
    private readonly options: PickingOptions,
  ) {}

  /** False when the field refuses the text. */
  _setFieldData(
    selected: SelectedField,
    text: unknown,
    location: PageRectangle,
    confirm = selected.confirmsOnPick,
  ): boolean {
    const { field, definition, valueIndex, value } = selected;
    return this.#write(selected, text, confirm, () => {
      Object.assign(value, { locationRect: location, pageId: this.page.id });
      FieldValidation.parseAndValidate(text, definition, field, valueIndex);
    });
  }

  /** Writes what was typed over the value, or over a word at `location`. */
  enterText(selected: SelectedField, text: string, location?: PageRectangle): boolean {
    const { page } = this;
    const { field: documentField, valueIndex: index } = selected;
    const others = page.parent instanceof DocumentNode ? [...page.parent.children] : [];
    const near = location && { pageId: page.id ?? -1, locationRect: location };
    return this.#write(selected, text, selected.confirmsOnPick, () =>
      FieldValidation.enterText(
        text,
        { documentField, index },
        [page, ...others.filter((other) => other !== page)],
        near,
      ),
    );
  }

  #write(selected: SelectedField, text: unknown, confirm: boolean, change: () => void): boolean {
    if (!this.options.allowInvalidDataSelection && !selected.canTake(text)) return false;
    selected.value.bulkUpdate(() => {
      change();
      if (confirm) FieldValidation.updateFieldConfirmation(selected.field, selected.value, false);
    });
    return true;
  }

  /** Each field is selected in turn, since only the selected value's changes are reported. */
  writeEntity(selected: SelectedField, entity: BusinessEntity): boolean {
    const written = mapEntity(this.document, selected, entity).map(({ field, value, location, confirm }) => {
      const selection = { documentField: field, index: 0 };
      const target = SelectedField.of(selection);
      if (!target) {
        log.error(
          "Unable to set select field value due to missing data ",
          "ZROCROverlayComponent:_setFieldData",
        );
        return false;
      }
      if (!target.canTake(value)) return false;
      // Selecting a value shows its page, which must be this one.
      target.value.pageId = this.page.id ?? -1;
      this.document.selectedField = selection;
      return this._setFieldData(target, value, location, confirm);
    });
    return written.includes(true);
  }

  /** Moves on from the selected value. Unless `always` is set, only with on-image navigation. */
  navigate(always: boolean): void {
    const selected = SelectedField.of(this.document.selectedField);
    if (!selected || this._checkForEmptyTrailingRow(selected)) return;
    const { navigator, formValidator } = this.options;
    const { navigationMode } = this.controls.state;
    if (navigationMode === "None" || selected.value.hasIssue) return;
    const mode = always ? (`Doc${navigationMode}` as const) : undefined;
    FieldValidation.autoNavigateValue(
      selected.value,
      this.controls,
      navigator,
      formValidator,
      this.document,
      mode,
    );
  }

  /** Adds a row after the last cell of a table was filled. True when it did. */
  private _checkForEmptyTrailingRow({ field, value, valueIndex }: SelectedField): boolean {
    const { widgetMode = true, tableService } = this.options;
    const table = this.document.getTableSection(field);
    if (widgetMode || !table || value.hasIssue || this.controls.imageNavigate || this.controls.issueNavigate)
      return false;
    const isLastCell = field === table.visibleFields.at(-1) && valueIndex === field.data.length - 1;
    if (!isLastCell || table.emptyTrailingRowCount() > 0) return false;
    tableService.insertRowBelow.next(table.section);
    return true;
  }
}

/** The inputs of the pagination. They have no property: what the user enters goes to the grid. */
import type { Option } from "#forms/protocol";
import { ToggleControl } from "../../choices/index.ts";
import type { ControlElement } from "../../core/index.ts";
import { SelectBox } from "../../options/index.ts";
import { TextBox } from "../../text/index.ts";
import base from "./page-controls.css?inline";
import type { Pagination } from "./pagination.ts";

const gridOf = (control: ControlElement) => (control.getParentHost() as Pagination | undefined)?.grid;

export class PaginationTextBox extends TextBox {
  static override styles = [...TextBox.styles, { base }];

  override async commit(value: unknown): Promise<void> {
    gridOf(this)?.pageNumberChanged(String(value));
  }
}

/** One button for each page. */
export class PaginationToggleControl extends ToggleControl {
  static override styles = [...ToggleControl.styles, { base }];

  get pageCount(): number {
    return this.options.length;
  }

  set pageCount(count: number) {
    this.options = Array.from({ length: count }, (_, index) => ({ value: index + 1, text: `${index + 1}` }));
  }

  override changeState({ value }: Option): void {
    gridOf(this)?.changePage(Number(value));
  }
}

/** Chooses the number of rows on a page. */
export class PaginationSelectBox extends SelectBox {
  static override styles = [...SelectBox.styles, { base }];

  override async commit(value: unknown): Promise<void> {
    gridOf(this)?.pageSizeChanged(Number(value));
  }
}

import { type DocTypeSection, Stream } from "#capture/library";

/** Carries the user's table requests from the overlay to the message handler. */
export class TableService {
  readonly autocomplete = new Stream<DocTypeSection>();
  readonly insertRowAbove = new Stream<DocTypeSection>();
  readonly insertRowBelow = new Stream<DocTypeSection>();
  readonly deleteCurrentRow = new Stream<DocTypeSection>();
  readonly deleteRowsBelow = new Stream<DocTypeSection>();
  readonly deleteAllRows = new Stream<DocTypeSection>();
  readonly deleteTrailingRows = new Stream<DocTypeSection>();
  /** A table operation has changed the section's rows. */
  readonly resetTable = new Stream<DocTypeSection>();
  readonly navigating = new Stream<boolean>();
  #navigation = false;

  /** True while the selection is in a table. */
  get navigation(): boolean {
    return this.#navigation;
  }

  set navigation(isNavigating: boolean) {
    if (isNavigating === this.#navigation) return;
    this.#navigation = isNavigating;
    this.navigating.next(isNavigating);
  }
}

export type TableRequest = Exclude<keyof TableService, "resetTable" | "navigating" | "navigation">;

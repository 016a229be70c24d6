/*
 * Gives the errors of the host methods a numeric code, by which a host can tell them apart
 * whatever the message says.
 */
import { CultureResolver, ZRError } from "#capture/library";

export const WidgetErrorCode = {
  Unexpected: 1,
  MissingData: 2,
  InvalidData: 3,
  InvalidField: 4,
  InvalidToken: 5,
  InvalidMessage: 6,
  InvalidDataObject: 7,
  InvalidDataString: 8,
  InvalidCell: 9,
  InvalidRowIndex: 10,
  TableCellNotActivated: 11,
} as const;
export type WidgetErrorCode = (typeof WidgetErrorCode)[keyof typeof WidgetErrorCode];

/** What the host methods throw. */
export class WidgetError extends ZRError {
  /**
   * Read when the error is made, so a later change of culture doesn't alter it.
   */
  readonly culture = CultureResolver.currentCulture;

  constructor(
    message: string,
    readonly code: WidgetErrorCode,
  ) {
    super(message, "WidgetError");
  }
}

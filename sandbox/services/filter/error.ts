import { HttpError } from "#sandbox/kernel";

/** What is wrong with a filter, and where. */
export class FilterError extends Error {
  readonly at: number;

  constructor(message: string, at: number) {
    super(message);
    this.at = at;
  }
}

/** The error answer for an invalid filter; its details give the position. */
export function refusal(expression: string, { message, at }: FilterError): HttpError {
  const start = Math.max(0, at - 30);
  return new HttpError(400, `Invalid filter at position ${at + 1}: ${message}`, {
    errorCode: "INVALID_FILTER",
    details: `${expression.slice(start, at)} >>> ${expression.slice(at, at + 30)}`,
  });
}

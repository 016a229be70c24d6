/** The outcome of work that can fail in an expected way, such as a request. */
export type Result<Data> = Success<Data> | Failure;

export interface Success<Data> {
  ok: true;
  data: Data;
}

export interface Failure {
  ok: false;
  /** One line for the user. */
  reason: string;
}

export const success = <Data>(data: Data): Success<Data> => ({ ok: true, data });

export const failure = (reason: string): Failure => ({ ok: false, reason });

/** The data of a success, else `fallback`. For failures that have been reported already. */
export const dataOr = <Data, Fallback>(result: Result<Data>, fallback: Fallback): Data | Fallback =>
  result.ok ? result.data : fallback;

/** Converts the data of a success; a failure passes through. */
export const mapResult = <Data, Mapped>(result: Result<Data>, map: (data: Data) => Mapped): Result<Mapped> =>
  result.ok ? success(map(result.data)) : result;

/** The data of all results, or the first failure. */
export function allOf<Data>(results: readonly Result<Data>[]): Result<Data[]> {
  return (
    results.find((result) => !result.ok) ??
    success(results.flatMap((result) => (result.ok ? [result.data] : [])))
  );
}

/** The text of whatever was thrown; a sentence of its own for a rejection without a reason. */
export const messageOf = (error: unknown): string =>
  error instanceof Error ? error.message : String(error ?? "An unknown error has occurred.");

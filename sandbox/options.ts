import { resolve } from "node:path";
import { parseArgs } from "node:util";

export interface Options {
  /** 0 takes any free port. */
  port: number;
  /** Holds all records and files. */
  folder: string;
  /** Starts with nothing but the sample data. */
  reset: boolean;
  /** Seconds after which an access token expires. */
  tokenLife: number;
  /** Number of entries in a large folder to measure with; 0 makes none. */
  archive: number;
}

/** An option with a value that it can't have. */
export class OptionError extends Error {}

/** Reads the command line. */
export function readOptions(): Options {
  const { values } = parseArgs({
    options: {
      port: { type: "string", default: "5100" },
      data: { type: "string", default: ".data/sandbox" },
      reset: { type: "boolean", default: false },
      "token-life": { type: "string", default: "3600" },
      archive: { type: "string", default: "0" },
    },
  });
  return {
    port: readNumber("--port", values.port, 0, 65_535),
    folder: resolve(values.data),
    reset: values.reset,
    tokenLife: readNumber("--token-life", values["token-life"], 1, 31_536_000),
    archive: readNumber("--archive", values.archive, 0, 1_000_000),
  };
}

function readNumber(name: string, text: string, least: number, most: number): number {
  const value = Number(text);
  if (text && Number.isInteger(value) && value >= least && value <= most) return value;
  throw new OptionError(`${name} takes a number from ${least} to ${most}, not "${text}"`);
}

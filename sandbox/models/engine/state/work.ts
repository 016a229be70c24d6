import type { Variable } from "../variables/index.ts";

/** External work that the engine requests. Its expressions are already resolved. */
export type Work =
  | { type: "script"; script: string }
  | { type: "http"; request: HttpRequest; authentication: Authentication }
  | { type: "mail"; mail: Mail }
  | { type: "decision"; key: string }
  | { type: "process"; process: CalledProcess; variables: Variable[] }
  | { type: "content"; fields: Record<string, string>; authentication: Authentication }
  | {
      type: "capture";
      operation: string;
      properties: { name: string; value: string }[];
      requestItems: unknown;
      authentication: Authentication;
    }
  | {
      type: "signature";
      fields: Record<string, string>;
      signers: Record<string, unknown>[];
      authentication: Authentication;
    };

export interface HttpRequest {
  method: string;
  url: string;
  headers: Record<string, string>;
  body: string;
  /** Milliseconds. */
  timeout: number;
  reads: "text" | "json" | "base64";
}

/** Where the token for a call comes from: settings of a token endpoint, or nothing for the starter's own. */
export type Authentication = Record<string, unknown>;

export interface Mail {
  to: string;
  from: string;
  cc: string;
  bcc: string;
  subject: string;
  text: string;
  html: string;
  /** One "Name: value" a line. */
  headers: string;
  charset: string;
}

/** A process or a case. Its newest version runs, unless the step pins the one with the id. */
export type CalledProcess = ({ key: string } | { id: string; isPinned?: boolean }) & { family?: "case" };

/** The result of external work. */
export interface WorkResult {
  value?: unknown;
  /** Variables that a script set. */
  changes?: Change[];
  /** The assignee that a script gave the task. */
  assignee?: string | null;
  /** The service calls that the work made, so that a developer can repeat them. */
  calls?: ServiceCall[];
}

export interface Change {
  name: string;
  value: unknown;
  /** The scope: the execution itself, or the nearest one that has the variable. */
  isLocal: boolean;
  /** Dates are passed as text. */
  isDate?: boolean;
}

export interface ServiceCall {
  url: string;
  method: string;
  /** One a line. */
  headers: string;
  data: unknown;
  status: "SUCCESS" | "ERROR";
  statusCode: number;
  response: unknown;
}

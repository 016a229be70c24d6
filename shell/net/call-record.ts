import type { ApiRequest } from "./api-request.ts";

export type CallStatus = "RUNNING" | "SUCCESS" | "ERROR" | "CANCELED" | "TRIGGERED";

/** One entry of the API Drawer. */
export interface ApiCallRecord {
  id: string;
  /** The absolute address as called; empty for calls and events of script interfaces. */
  origUrl: string;
  /** Milliseconds; 0 while running. */
  apiTime: number;
  expanded: boolean;
  /** An HTTP verb, "func" or "event". */
  method: string;
  isBackend: boolean;
  isJSApi: boolean;
  contentType: string;
  /** Path without the query, or the name of the operation or event. */
  url: string;
  service: string;
  status: CallStatus;
  statusCode: number;
  header: Record<string, string>;
  params: string;
  data: unknown;
  response: unknown;
  postError: unknown;
  isAction: boolean;
  isPinned: boolean;
  /** The request itself, secrets included, to run it again. It is never shown or exported. */
  sent?: ApiRequest;
  /** The call carried the user's own token, not that of a single service. */
  usesAppToken?: boolean;
}

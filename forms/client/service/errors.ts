export type FormClientErrorCode =
  | "ACL_SAVE_ERROR"
  | "ACL_UPDATE_ERROR"
  | "ACL_DELETE_ERROR"
  | "ACL_LOAD_ERROR"
  | "ACL_NOT_FOUND"
  | "ACL_LIST_ERROR"
  | "THEME_LIST_ERROR"
  | "THEME_LOAD_ERROR"
  | "THEME_NOT_FOUND";

export interface FormErrorInfo {
  code: FormClientErrorCode;
  message: string;
  /** The identifiers of the request. */
  details: { aclId?: string; name?: string; namespace?: string; themeId?: string };
}

/** The service's messages for a form or an ACL that it doesn't have. */
export const FORM_NOT_FOUND = "The form definition was not found";
export const ACL_NOT_FOUND = "The ACL was not found";

/** An answer with an error status. The message is the service's own. */
export class ResponseError extends Error {
  constructor(
    message: string,
    readonly status: number,
  ) {
    super(message);
  }
}

/** A failed request about an ACL or a theme. */
export class FormServiceError extends Error {
  /** Absent when no answer came. */
  readonly status: number | undefined;

  constructor(
    cause: unknown,
    readonly info: FormErrorInfo,
  ) {
    super(messageOf(cause), { cause });
    this.status = statusOf(cause);
  }
}

/** An answer that holds nothing usable, or an operation that the client refuses. */
export class FormClientError extends Error {
  readonly info: FormErrorInfo;

  constructor(message: string, code: FormClientErrorCode, details: FormErrorInfo["details"] = {}) {
    super(message);
    this.info = { code, message, details };
  }
}

export const messageOf = (error: unknown): string =>
  error instanceof Error ? error.message : "Unknown error";

export const statusOf = (error: unknown): number | undefined =>
  error instanceof ResponseError ? error.status : undefined;

/** A handler for `catch` that lets only the failure with this message pass as no result. */
export const ignoring =
  (message: string | false) =>
  (error: unknown): undefined => {
    if (messageOf(error) !== message) throw error;
  };

import { findJsonError } from "#shell/json";
import type { ApiCallRecord } from "#shell/net";
import { findScriptOperation, type ParameterType } from "#shell/script-calls";

/** An argument of a script call as the developer edits it. */
export interface ScriptParameter {
  name: string;
  paramType: ParameterType;
  value: string;
}

function typeOf(value: unknown): ParameterType {
  if (typeof value === "object" && value !== null) return "json";
  if (typeof value === "boolean") return "boolean";
  return typeof value === "number" ? "numeric" : "text";
}

/** The recorded arguments, named and typed as the catalogue of operations says. */
export function readParameters({ service, url, data }: ApiCallRecord): ScriptParameter[] {
  const known = findScriptOperation(service, url)?.parameters ?? [];
  return (Array.isArray(data) ? data : []).map((value: unknown, index) => ({
    name: known[index]?.name ?? "unknown",
    paramType: known[index]?.paramType ?? typeOf(value),
    value: fieldText(value, known[index]?.paramType),
  }));
}

/** A JSON argument that was missing or null is null again. */
function fieldText(value: unknown, paramType?: ParameterType): string {
  const isJson = typeOf(value) === "json" || (paramType === "json" && (value ?? null) === null);
  return isJson ? JSON.stringify(value ?? null, null, 2) : String(value ?? "");
}

export const isInvalid = ({ paramType, value }: ScriptParameter): boolean =>
  paramType === "json" && findJsonError(value) !== null;

/** The arguments to call with. JSON that isn't valid yet stays a text, for a copy. Texts that are empty were left out when the call was made, so they stay out. */
export const toArguments = (parameters: readonly ScriptParameter[]): unknown[] =>
  parameters
    .filter(({ paramType, value }) => paramType !== "text" || value !== "")
    .map((parameter) => {
      const { paramType, value } = parameter;
      if (paramType === "json") return isInvalid(parameter) ? value : JSON.parse(value);
      if (paramType === "boolean") return value === "true";
      return paramType === "numeric" ? Number(value) || 0 : value;
    });

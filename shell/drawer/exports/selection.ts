import type { ApiCallRecord } from "#shell/net";

/** Which calls an export takes. Empty lists take all services or methods. */
export interface ExportSelection {
  enabled: boolean;
  services: readonly string[];
  methods: readonly string[];
}

const takes = (list: readonly string[], value: string) => list.length === 0 || list.includes(value);

/** Calls of script interfaces have no address that another tool could call. */
export const selectRecordsForExport = (
  records: readonly ApiCallRecord[],
  { enabled, services, methods }: ExportSelection,
): ApiCallRecord[] =>
  records.filter(
    ({ isJSApi, service, method }) =>
      !isJSApi && (!enabled || (takes(services, service) && takes(methods, method))),
  );

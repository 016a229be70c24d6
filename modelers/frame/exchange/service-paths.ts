/** The first part of the page's path, with its slash; empty for a page at the root. */
export const contextRoot = (): string => location.pathname.match(/^\/[^/]+/)?.[0] ?? "";

/** The service paths for a host that configures no `endPointURLs`. */
export const defaultPaths = () => ({
  conversion: `${contextRoot()}/app/model/conversion`,
  textImport: `${contextRoot()}/app/model/import-process-model/text`,
  validation: `${contextRoot()}/app/model/validation`,
});

/** The first part of the page's path, with its slash; empty for a page at the root. */
export const contextRoot = (): string => location.pathname.match(/^\/[^/]+/)?.[0] ?? "";

/** Where a host without addresses of its own offers the services for models. */
export const usualPaths = () => ({
  conversion: `${contextRoot()}/app/model/conversion`,
  textImport: `${contextRoot()}/app/model/import-process-model/text`,
  validation: `${contextRoot()}/app/model/validation`,
});

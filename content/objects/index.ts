export { contentChanged, useContentChange } from "./changes.ts";
export {
  expectCollection,
  joinFilters,
  loadPages,
  readAllRows,
  readCmsPage,
  readCollection,
} from "./content-list.ts";
export * from "./content-object.ts";
export { createContent, createObject, createVersion, loadCollection, lookUpByName } from "./creation.ts";
export {
  confirmAddition,
  confirmDeletion,
  confirmNewVersion,
  readMeantVersion,
  readStoredObject,
} from "./latest-version.ts";
export { ObjectIcon, ObjectName, objectIcon } from "./object-icon.tsx";
export * from "./requests.ts";
export * from "./rights.ts";

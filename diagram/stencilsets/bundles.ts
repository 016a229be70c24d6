import type { PropertyName } from "./properties.ts";

// Lists of properties that many stencils share.

export const head: PropertyName[] = ["generalgroupheader", "overrideid", "name", "detailsgroupheader"];

/** What every element has first and last, around its own properties. */
export const general = (...own: PropertyName[]): PropertyName[] => [...head, ...own, "documentation"];

export const listeners: PropertyName[] = ["executiongroupheader", "executionlisteners"];

export const execution: PropertyName[] = [
  "executiongroupheader",
  "asynchronousdefinition",
  "exclusivedefinition",
  "executionlisteners",
];

export const multiInstance: PropertyName[] = [
  "multiintsancegroupheader",
  "multiinstance_type",
  "multiinstance_cardinality",
  "multiinstance_collection",
  "multiinstance_variable",
  "multiinstance_collection_class",
  "multiinstance_condition",
  "variableaggregations",
];

/** The variable that takes a service's answer, and the credentials for calling it. */
export const serviceCall: PropertyName[] = ["responsevariablename", "authenticationdetails"];

export const channel: PropertyName[] = ["channelkey", "channelname", "channeldestination", "channeltype"];

export const contentItem: PropertyName[] = [
  "contentoperation",
  "fileid",
  "filename",
  "filedescription",
  "filecontent",
  "parentfolderid",
  "folderid",
  "foldername",
  "folderdescription",
  "aclid",
];

/** What the popups of a signature task write. */
export const signatureRequest: PropertyName[] = [
  "subject",
  "message",
  "docname",
  "linkexpiredays",
  "autoexpiredays",
  "autodeletedays",
  "filename",
  "filecontent",
  "isbase64filecontent",
];

/** An HTTP request without its method. */
export const httpRequest: PropertyName[] = [
  "httptaskrequesturl",
  "httptaskrequestheaders",
  "httptaskrequestbody",
  "httptaskrequesttimeout",
  "httptaskresultvariableprefix",
];

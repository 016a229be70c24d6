export type { Acl, Permit } from "./acl.ts";
export { readAttributes, readName, readText, refuseDuplicates } from "./definition-routes/reading.ts";
export { type Attribute, attribute } from "./definitions/attribute.ts";
export type {
  Definition,
  Namespace,
  RequiredTrait,
  TraitDefinition,
  TypeDefinition,
} from "./definitions/definition.ts";
export { completeValues } from "./objects/attributes.ts";
export {
  type CaseInstance,
  type CaseRole,
  type ContentObject,
  parentsOf,
  type Rendition,
  type Traits,
  type Values,
} from "./objects/content-object.ts";
export { createObject } from "./objects/creation.ts";
export { removeObjects } from "./objects/removal.ts";
export { principal } from "./principals.ts";
export * from "./service.ts";
export { type Subscription, Subscriptions } from "./subscription.ts";
export { checkValue } from "./values.ts";

import { isoTime } from "#base/date";
import { type JsonRecord, readList, readRecord, readText } from "#base/json";

/** The members that are set to something other than 0, false or "". */
export const whenSet = (source: JsonRecord, ...keys: string[]): JsonRecord =>
  Object.fromEntries(keys.filter((key) => source[key]).map((key) => [key, source[key]]));

const flags = (source: JsonRecord, ...keys: string[]): JsonRecord =>
  Object.fromEntries(keys.map((key) => [key, Boolean(source[key])]));

const records = (value: unknown): JsonRecord[] => readList(value).map(readRecord);

/** Also fits a trait. Validators are left out. */
export function buildTypeDefinitionPayload(definition?: JsonRecord): JsonRecord {
  if (!definition) return {};
  const indexes = records(definition.indexes).map(({ name, unique, columns }) => ({
    name,
    unique: Boolean(unique),
    columns,
  }));
  return {
    name: definition.name,
    ...whenSet(definition, "description", "display_name"),
    namespace: definition.namespace,
    attributes: records(definition.attributes).map(buildAttribute),
    ...(indexes.length > 0 && { indexes }),
  };
}

function buildAttribute(attribute: JsonRecord): JsonRecord {
  const { name, display_name, data_type, default_value } = attribute;
  return {
    name,
    display_name,
    data_type,
    ...((default_value ?? "") !== "" && { default_value }),
    ...whenSet(attribute, "size", "precision", "scale", "currency_code"),
    ...flags(
      attribute,
      "repeating",
      "searchable",
      "sortable",
      "read_only",
      "required",
      "unique",
      "localizable",
    ),
    ...whenSet(attribute, "description"),
  };
}

/** The member that names a permit's identity in any subscription, by the identity's type. */
const identityKeys: Record<string, string> = {
  user: "email",
  role: "role_name",
  tenant_group: "group_name",
  subscription_group: "group_name",
  group: "group_name",
};

/** Also fits an access control list. Group names that hold the source's prefix get the destination's. */
export function buildPermissionTemplatePayload(
  template: JsonRecord | undefined,
  sourcePrefix: string,
  destinationPrefix: string,
): JsonRecord {
  if (!template) return {};
  const permits = records(template.permits).flatMap((permit) => {
    const { identity_type, permissions } = permit;
    let identity = readText(permit[identityKeys[readText(identity_type)] ?? "identity"]);
    if (identity_type === "group" && sourcePrefix && identity.includes(`${sourcePrefix}_`))
      identity = destinationPrefix && identity.replace(`${sourcePrefix}_`, () => `${destinationPrefix}_`);
    return identity ? { identity, identity_type, permissions } : [];
  });
  return {
    name: readText(template.name).replace(/^cms_/, "migrated_"),
    ...whenSet(template, "description"),
    ...flags(template, "named"),
    permits,
  };
}

const buildRule = (rule: JsonRecord, ownKey: string): JsonRecord => ({
  title: readText(rule.title),
  ...whenSet(rule, "description", "mandate", "scopeNotes", ownKey),
  ...flags(rule, "enabled"),
});

export const buildRetentionPolicyPayload = (policy?: JsonRecord): JsonRecord =>
  policy ? { ...buildRule(policy, "delayEnforcement"), phases: readList(policy.phases) } : {};

export const buildHoldPayload = (hold?: JsonRecord): JsonRecord => (hold ? buildRule(hold, "holdType") : {});

export function buildWorkspaceTemplatePayload(definition?: JsonRecord): JsonRecord {
  if (!definition) return {};
  const names = readRecord(definition.display_name_multilingual);
  const model = readRecord(definition.case_model);
  const root = readRecord(model.root_case_node);
  return {
    display_name_multilingual: { ...names, en: names.en || definition.display_name },
    ...whenSet(definition, "description", "description_multilingual"),
    case_model: {
      strictness: model.strictness ?? "low",
      ...flags(model, "on_touch_migration_enabled", "unique_case_node_names_enabled"),
      root_case_node: {
        name: readText(root.name),
        child_nodes: readList(root.child_nodes),
        ...whenSet(root, "display_name", "display_name_multilingual", "permission_template_name"),
      },
    },
  };
}

/** The event that tells the history of a destination object where it came from. */
export function buildAuditRecord(
  object: JsonRecord,
  sourceTenantId: string,
  eventUser: string,
  isUpdate: boolean,
): JsonRecord {
  const event = {
    action_name: "migrate_action",
    event_source: "USER",
    event_status: "SUCCESS",
    event_application: "Lumetry",
  };
  if (!eventUser || !object.created_by) return event;
  const facts = Object.entries(
    whenSet(object, "create_time", "update_time", "created_by", "updated_by", "owner"),
  );
  return {
    ...event,
    event_user: eventUser,
    event_message: `Object was ${isUpdate ? "updated" : "migrated"} from tenantId ${sourceTenantId}`,
    additional_data: facts.map(([key, value]) => `${key}: ${factText(value)}, `).join(""),
  };
}

/** A time or a principal. */
function factText(value: unknown): string {
  if (typeof value === "string") return isoTime(value) || value;
  const { service_account, email } = readRecord(value);
  return service_account === true ? "system" : readText(email);
}

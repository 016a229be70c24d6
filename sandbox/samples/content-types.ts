/*
 * Describes, as plain data, the object types and traits of an insurer's document archive. Both
 * arrays are built while the module loads: type() and trait() start from definition(), which
 * supplies the common fields, and add their own. Types refer to one another and to traits by
 * system name, so a name in such a reference must match what definition() makes of the short name.
 */
import type { Definition, Namespace, TraitDefinition, TypeDefinition } from "#sandbox/services/cms";
import { type Attribute, attribute } from "#sandbox/services/cms";

/**
 * The prefix goes into every id that definition() makes, while references such as
 * nw_claim_document are written out. Whoever changes it must change those too.
 */
export const namespace: Namespace = { name: "nordwind", display_name: "Nordwind", prefix: "nw" };

/**
 * definition() reads this and the namespace while the arrays below are built, so both constants
 * have to stand above them.
 */
const CREATED = "2024-02-12T09:30:00.000Z";

/**
 * Claim documents use this attribute as it is. The claim folder spreads it into a copy with
 * required set, which leaves the shared object unchanged.
 */
const claimNumber = attribute("claim_number", "string", { size: 20 });
/**
 * Twelve digits in all, two of them after the decimal point, so at most 9,999,999,999.99.
 */
const money = { precision: 12, scale: 2 };
const euros = { ...money, currency_code: "EUR" };

/**
 * The functions called here are declared further down, which works because function declarations
 * are hoisted.
 */
export const types: TypeDefinition[] = [
  type("claim_document", "file", "Claim document", [
    claimNumber,
    attribute("received", "localdate"),
    attribute("topics", "string", { repeating: true }),
  ]),
  type(
    "estimate",
    "file",
    "Repair estimate",
    [
      attribute("workshop", "string", { required: true }),
      attribute("net_amount", "currency", euros),
      attribute("mileage", "integer", { display_name: "Mileage in km" }),
      attribute("valid_until", "localdate"),
      attribute("inspected_at", "date", { display_name: "Inspected" }),
      attribute("total_loss", "boolean"),
      attribute("damage_codes", "string", { repeating: true, size: 8 }),
    ],
    {
      parent: "nw_claim_document",
      description: "What a workshop wants for a repair",
      required_traits: [
        {
          id: "nw_estimate-first",
          instance_name: "first",
          display_name: "First review",
          trait_name: "nw_review",
        },
      ],
      indexes: [
        { id: "nw_estimate-amount", name: "amount", unique: false, columns: ["workshop", "net_amount"] },
      ],
    },
  ),
  type(
    "photo",
    "file",
    "Photo",
    [attribute("taken_at", "date"), attribute("latitude", "double"), attribute("longitude", "double")],
    { parent: "nw_claim_document" },
  ),
  type("letter", "file", "Letter", [attribute("recipient", "string"), attribute("handler", "user")], {
    parent: "nw_claim_document",
  }),
  type(
    "invoice",
    "file",
    "Invoice",
    [
      attribute("invoice_number", "string", { required: true, size: 30 }),
      attribute("total", "decimal", money),
      attribute("vat_rate", "numeric", {
        precision: 4,
        scale: 2,
        display_name: "VAT rate",
        default_value: 19,
      }),
      attribute("due", "localdate"),
      attribute("paid", "boolean"),
    ],
    { parent: "nw_claim_document" },
  ),
  type(
    "telematics",
    "file",
    "Telematics record",
    [
      attribute("device_id", "id", { display_name: "Device ID" }),
      attribute("card_number", "bigint", { display_name: "SIM card number" }),
    ],
    { parent: "nw_claim_document" },
  ),
  type("policy", "file", "Policy", [
    attribute("policy_number", "string", { required: true, size: 20 }),
    attribute("holder", "string"),
    attribute("premium", "currency", euros),
    attribute("starts", "localdate"),
    attribute("ends", "localdate"),
    // It came later than the policies, which have no value for it.
    attribute("paperless", "boolean", { required: true }),
  ]),
  type("claim", "folder", "Claim", [
    { ...claimNumber, required: true },
    attribute("policy_number", "string", { size: 20 }),
    attribute("loss_date", "localdate"),
    attribute("reserve", "currency", euros),
    attribute("handler", "user"),
    attribute("closed", "boolean"),
  ]),
  type("workshop", "object", "Partner workshop", [
    attribute("town", "string"),
    attribute("rating", "double"),
    attribute("brands", "string", { repeating: true }),
    attribute("contract_ends", "localdate"),
  ]),
  type("supersedes", "relation", "Supersedes", [attribute("reason", "string")], {
    rel_source_type: "nw_claim_document",
    rel_source_name: "newer",
    rel_source_display_name: "Newer document",
    rel_target_type: "nw_claim_document",
    rel_target_name: "older",
    rel_target_display_name: "Older document",
    rel_cardinality: "one-to-many",
    rel_direction: "unidirectional",
    rel_integrity_type: "none",
  }),
];

/**
 * A type can demand a trait by its id, as nw_estimate does with nw_review under the instance name
 * first. No type here requires the other two.
 */
export const traits: TraitDefinition[] = [
  trait("review", "Review", [
    attribute("reviewer", "string"),
    attribute("accepted", "boolean"),
    attribute("reviewed_at", "date", { display_name: "Reviewed" }),
    attribute("remark", "string", { size: 1000 }),
  ]),
  trait("fraud", "Fraud check", [
    attribute("score", "integer"),
    attribute("indicators", "string", { repeating: true }),
    attribute("checked_by", "user"),
    attribute("cleared", "boolean"),
  ]),
  trait("payout", "Payout", [
    attribute("amount", "decimal", money),
    attribute("account", "string", { size: 34 }),
    attribute("released", "localdate"),
  ]),
];

/**
 * Derives the id from the short name and the parent from the category: claim with the category
 * folder becomes nw_claim under cms_folder.
 */
function type(
  name: string,
  category: string,
  displayName: string,
  attributes: Attribute[],
  details: Partial<TypeDefinition> = {},
): TypeDefinition {
  // The details come last and replace whole fields without merging: the estimate's list of traits
  // takes the place of the empty one, and its parent nw_claim_document that of cms_file.
  return {
    ...definition(name, displayName, attributes),
    category,
    parent: `cms_${category}`,
    required_traits: [],
    ...details,
  };
}

function trait(name: string, displayName: string, attributes: Attribute[]): TraitDefinition {
  // There is no parameter for details as in type(), so all traits share these three flags.
  return {
    ...definition(name, displayName, attributes),
    active: true,
    include_on_copy: true,
    include_on_version: true,
  };
}

function definition(name: string, displayName: string, attributes: Attribute[]): Definition {
  // The system name serves as the id too, so two types with the same short name would share one
  // id, and so would two traits.
  const systemName = `${namespace.prefix}_${name}`;
  return {
    id: systemName,
    system_name: systemName,
    name,
    display_name: displayName,
    namespace: namespace.name,
    description: null,
    attributes,
    indexes: [],
    acl_id: null,
    created_by: "m.keller",
    create_time: CREATED,
    owner: "m.keller",
    updated_by: "m.keller",
    update_time: CREATED,
  };
}

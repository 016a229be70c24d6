/*
 * Merges property and trait values from a request into stored ones and checks them against their
 * definitions. changeValues applies what is given, and completeValues then adds defaults and
 * enforces required values; changeTraits runs both for each trait instance that is given values.
 * requireTraits adds the instances a type demands. Results are new objects, so a refusal partway
 * leaves the current values as they were.
 */
import { asFields, HttpError } from "#sandbox/kernel";
import type { Attribute } from "../definitions/attribute.ts";
import type { Definitions } from "../definitions/definitions.ts";
import { checkValue } from "../values.ts";
import type { Traits, Values } from "./content-object.ts";

/** Values after a change: what is given replaces, null clears, and the rest stays. */
export function changeValues(
  attributes: Attribute[],
  current: Values,
  given: unknown,
  where: string,
): Values {
  const values = { ...current };
  for (const [name, value] of Object.entries(asFields(given ?? {}, where))) {
    // System attributes are skipped here, so a caller that sets one gets the same error as for an
    // unknown name.
    const attribute = attributes.find((candidate) => candidate.name === name && !candidate.system);
    if (!attribute) {
      throw new HttpError(400, `The attribute ${name} is unknown in ${where}`, {
        errorCode: "ATTRIBUTE_NOT_FOUND",
      });
    }
    const checked = checkValue(attribute, value);
    // A read-only attribute can get its first value and can be sent again unchanged. Comparing as
    // JSON lets equal lists pass too.
    if (attribute.read_only && name in current && JSON.stringify(checked) !== JSON.stringify(current[name])) {
      throw new HttpError(400, `The attribute ${name} can't be changed`, {
        errorCode: "ATTRIBUTE_READ_ONLY",
      });
    }
    values[name] = checked;
  }
  return values;
}

/** Fills in what a new object lacks, and refuses it when a required value is missing even then. */
export function completeValues(attributes: Attribute[], values: Values, where: string): Values {
  const complete = { ...values };
  for (const { name, system, required, default_value } of attributes) {
    if (system) continue;
    // Defaults fill only what is undefined. A null stays null and fails the next check if the
    // attribute is required; 0 and false count as values.
    if (complete[name] === undefined && default_value !== null) complete[name] = default_value;
    if (required && (complete[name] === undefined || complete[name] === null || complete[name] === "")) {
      throw new HttpError(400, `The attribute ${name} of ${where} is required`, {
        errorCode: "ATTRIBUTE_REQUIRED",
      });
    }
  }
  return complete;
}

/** Traits after a change. An instance that is given as null goes. */
export function changeTraits(definitions: Definitions, current: Traits, given: unknown): Traits {
  const traits = { ...current };
  for (const [name, instances] of Object.entries(asFields(given ?? {}, "traits"))) {
    const { attributes } = definitions.trait(name);
    const changed = { ...traits[name] };
    for (const [instance, values] of Object.entries(asFields(instances, `traits.${name}`))) {
      const where = `traits.${name}.${instance}`;
      if (values === null) delete changed[instance];
      else {
        const merged = changeValues(attributes, changed[instance] ?? {}, values, where);
        // Runs for existing instances too, so clearing a required attribute is refused.
        changed[instance] = completeValues(attributes, merged, where);
      }
    }
    if (Object.keys(changed).length) traits[name] = changed;
    else delete traits[name];
  }
  return traits;
}

/** Adds the trait instances that the type requires. */
export function requireTraits(definitions: Definitions, type: string, traits: Traits): Traits {
  const complete = { ...traits };
  for (const { trait_name, instance_name } of definitions.requiredTraitsOf(type)) {
    const instances = complete[trait_name] ?? {};
    if (instances[instance_name]) continue;
    const where = `traits.${trait_name}.${instance_name}`;
    // Starts from nothing, so an instance with a required attribute that has no default can't be
    // added here: the caller must have given it in the body.
    const values = completeValues(definitions.trait(trait_name).attributes, {}, where);
    complete[trait_name] = { ...instances, [instance_name]: values };
  }
  return complete;
}

/** Applies schemas of the forms dialect to data. It generates no code, which the page of a host may forbid. */
import { type JsonRecord, readList, readRecord } from "#base/json";
import { findSchemaWithId, type JsonSchema } from "../schema.ts";
import { getMember, isValidObject, isValidPropertyName } from "../values.ts";
import {
  appendToPointer,
  type DataContext,
  type KeywordCheck,
  type SchemaError,
  splitPointer,
  type ValidationContext,
} from "./data-context.ts";
import { checkExpressions } from "./expressions.ts";
import { FormsKeywordValidators } from "./keywords.ts";
import { fitsPattern, standardKeywords } from "./standard-keywords.ts";
import { resolveVariables } from "./variables.ts";

/** Property names from a value down to the one property to check; empty for all of them. */
type Path = readonly string[];

interface Place extends DataContext {
  value: unknown;
}

interface Scope {
  /** Where the references of the present schema start. */
  document: JsonSchema;
  /** The schemas that apply to the value already. One that a reference leads back to isn't applied again. */
  applied: readonly unknown[];
}

type ValueCheck = [keyword: string, check: KeywordCheck<never>];

/** What a schema asks for, so that each value pays only for that. */
interface Outline {
  checks: ValueCheck[];
  hasBranches: boolean;
  reference: Target | undefined;
}

/** What a reference names, and the document in which that schema's own references start. */
interface Target {
  schema: JsonSchema;
  document: JsonSchema;
}

/** Subschemas for the value itself. */
const branchKeywords = ["allOf", "anyOf", "oneOf", "not", "if"];

/** In the order in which the errors of a value are listed. */
const valueChecks: ValueCheck[] = Object.entries({
  ...standardKeywords,
  ...FormsKeywordValidators,
});
/** These report errors of the value's members too. */
const memberChecks = new Set(["required", "qvUniqueItemProperties", "qvPropertyReferences"]);

export class SchemaInterpreter {
  readonly #documents: readonly JsonSchema[];
  readonly #outlines = new WeakMap<JsonSchema, Outline>();
  #context: ValidationContext = {};
  #errors: SchemaError[] = [];

  /** `documents` are the schemas that a `$ref` can name by `$id`. */
  constructor(documents: readonly JsonSchema[]) {
    this.#documents = documents;
  }

  /** With a path, only what can give errors at its end is applied, so that the cost doesn't grow with the form. */
  check(schema: JsonSchema, data: unknown, path: Path, context: ValidationContext): SchemaError[] {
    this.#context = context;
    this.#errors = [];
    this.#apply(schema, { instancePath: "", rootData: data, value: data }, path, {
      document: schema,
      applied: [schema],
    });
    return this.#errors;
  }

  #apply(schema: unknown, given: Place, path: Path, scope: Scope): void {
    if (schema === false) this.#report("false schema", given);
    if (!isValidObject(schema)) return;
    const place = schema.qvResolveVariables ? this.#resolveVariables(schema, given) : given;
    const { checks, hasBranches, reference } = this.#outline(schema, scope.document);
    // A reference to a schema that isn't there checks nothing.
    if (reference && !scope.applied.includes(reference.schema)) {
      const applied = [...scope.applied, reference.schema];
      this.#apply(reference.schema, place, path, { document: reference.document, applied });
    }
    if (hasBranches) this.#applyBranches(schema, place, path, scope);
    for (const [keyword, check] of checks) {
      if (path.length === 0) this.#run(keyword, check, schema[keyword], place, schema);
      else if (memberChecks.has(keyword))
        this.#run(keyword, check, cutDown(schema[keyword], path), place, schema);
    }
    if (Array.isArray(place.value)) this.#applyToEntries(schema, place, place.value, path, scope);
    else if (isValidObject(place.value)) this.#applyToMembers(schema, place, place.value, path, scope);
  }

  #outline(schema: JsonSchema, document: JsonSchema): Outline {
    let outline = this.#outlines.get(schema);
    if (!outline) {
      outline = {
        checks: valueChecks.filter(([keyword]) => schema[keyword] !== undefined),
        hasBranches: branchKeywords.some((keyword) => schema[keyword] !== undefined),
        reference: typeof schema.$ref === "string" ? this.#find(schema.$ref, document) : undefined,
      };
      this.#outlines.set(schema, outline);
    }
    return outline;
  }

  /** Placeholders are replaced before any keyword sees the value. */
  #resolveVariables(schema: JsonSchema, place: Place): Place {
    resolveVariables.call(this.#context, schema.qvResolveVariables, place.value, schema, place);
    const { parentData, parentDataProperty } = place;
    return parentData ? { ...place, value: getMember(parentData, String(parentDataProperty)) } : place;
  }

  #applyBranches(schema: JsonSchema, place: Place, path: Path, scope: Scope): void {
    const { allOf, anyOf, oneOf, not } = schema;
    const test = (branch: unknown) => this.#test(branch, place, scope);
    const passes = (branch: unknown) => test(branch).length === 0;
    if (path.length === 0 && not !== undefined && passes(not)) this.#report("not", place);
    for (const [keyword, alternatives] of Object.entries({ anyOf, oneOf })) {
      if (!Array.isArray(alternatives)) continue;
      const results = alternatives.map(test);
      const passing = results.filter((errors) => errors.length === 0).length;
      if (keyword === "anyOf" ? passing > 0 : passing === 1) continue;
      this.#report(keyword, place);
      // Errors of the value itself would only repeat this one. Those of its members say what is missing.
      this.#errors.push(...results.flat().filter((error) => error.instancePath !== place.instancePath));
    }
    for (const branch of readList(allOf)) this.#apply(branch, place, path, scope);
    if (schema.if !== undefined)
      this.#apply(passes(schema.if) ? schema.then : schema.else, place, path, scope);
  }

  #applyToEntries(schema: JsonSchema, list: Place, entries: unknown[], path: Path, scope: Scope): void {
    const items: unknown = schema.items;
    const { additionalItems, contains } = schema;
    const places = entries.map((_, index) => enter(list, index));
    for (const [index, place] of places.entries()) {
      const entrySchema = !Array.isArray(items)
        ? items
        : index < items.length
          ? items[index]
          : additionalItems;
      this.#apply(entrySchema, place, path, { ...scope, applied: [entrySchema] });
    }
    if (contains === undefined || path.length > 0) return;
    const isContained = (place: Place) =>
      this.#test(contains, place, { ...scope, applied: [contains] }).length === 0;
    if (!places.some(isContained)) this.#report("contains", list);
  }

  #applyToMembers(schema: JsonSchema, holder: Place, data: JsonRecord, path: Path, scope: Scope): void {
    const properties = readRecord(schema.properties);
    const patterns = Object.entries(readRecord(schema.patternProperties));
    const { additionalProperties = true } = schema;
    const [only, ...rest] = path;
    const apply = (memberSchema: unknown, name: string) =>
      this.#apply(memberSchema, enter(holder, name), rest, { ...scope, applied: [memberSchema] });

    for (const name of only === undefined ? Object.keys(properties) : [only]) {
      const property = isValidPropertyName(name) ? getMember(properties, name) : undefined;
      if (getMember(data, name) !== undefined) apply(property, name);
      // "Is not empty" must also refuse an untouched field.
      else if (isValidObject(property) && property.qvExpressions)
        this.#run("qvExpressions", checkExpressions, property.qvExpressions, enter(holder, name), property);
    }
    if (patterns.length === 0 && (additionalProperties === true || only !== undefined)) return;
    for (const name of Object.keys(data)) {
      if (only !== undefined && name !== only) continue;
      const matching = patterns.filter(([pattern]) => fitsPattern(pattern, name));
      for (const [, memberSchema] of matching) apply(memberSchema, name);
      if (only !== undefined || matching.length > 0 || Object.hasOwn(properties, name)) continue;
      if (additionalProperties === false)
        this.#report("additionalProperties", holder, { additionalProperty: name });
      else apply(additionalProperties, name);
    }
  }

  /** The errors that the schema would give. */
  #test(schema: unknown, place: Place, scope: Scope): SchemaError[] {
    const present = this.#errors;
    this.#errors = [];
    this.#apply(schema, place, [], scope);
    const errors = this.#errors;
    this.#errors = present;
    return errors;
  }

  #run(
    keyword: string,
    check: KeywordCheck<never>,
    setting: unknown,
    place: Place,
    schema: JsonSchema,
  ): void {
    for (const finding of check.call(this.#context, setting as never, place.value, schema, place))
      this.#errors.push({ ...finding, keyword, schemaId: schema.$id });
  }

  #report(keyword: string, { instancePath }: Place, params: JsonRecord = {}): void {
    this.#errors.push({ keyword, instancePath, message: "", params });
  }

  #find(reference: string, document: JsonSchema): Target | undefined {
    const named = findSchemaWithId(reference, this.#documents);
    if (named) return { schema: named, document: named };
    const [id, pointer = ""] = reference.split("#");
    const home = id ? findSchemaWithId(id, this.#documents) : document;
    const schema = splitPointer(pointer).reduce<unknown>(getMember, home);
    return home && isValidObject(schema) ? { schema, document: home } : undefined;
  }
}

function enter(holder: Place, name: string | number): Place {
  return {
    instancePath: appendToPointer(holder.instancePath, name),
    parentData: holder.value,
    parentDataProperty: name,
    rootData: holder.rootData,
    value: getMember(holder.value, String(name)),
  };
}

/** Of a list of property names, only the one that the path leads through. */
const cutDown = (setting: unknown, [only]: Path): unknown =>
  only !== undefined && Array.isArray(setting)
    ? setting.filter((entry) => typeof entry !== "string" || entry === only)
    : setting;

/** Compiles schemas of the forms dialect with Ajv, whole or cut down to one property path. */
import { Ajv, type SchemaValidateFunction, type ValidateFunction } from "ajv";
import { isIsoDate } from "#base/date";
import { type JsonRecord, readList } from "#base/json";
import { findSchemaWithId, getSchemaProperties, type JsonSchema } from "../schema.ts";
import { getMember, isValidObject, isValidPropertyName, jsonTypeOf } from "../values.ts";
import { type KeywordCheck, splitPointer, type ValidationContext } from "./data-context.ts";
import { FormsKeywordValidators } from "./keywords.ts";

/** Property names from a schema down to the one property to check; empty for all of them. */
type Path = readonly string[];

/** Subschemas that apply as they are, so that they can be cut down like their parent. */
const conjunctiveKeywords = ["items", "allOf", "then", "else"];
/** Subschemas whose verdict would change if they were cut down. */
const wholeKeywords = ["if", "not", "anyOf", "oneOf", "contains", "additionalProperties", "additionalItems"];
/** Subschemas for the members of a value, not for the value itself. */
const memberKeywords = ["items", "contains", "additionalProperties", "additionalItems"];
/** References are resolved here, so Ajv needs no ids and no definitions. */
const droppedKeywords = ["$id", "id", "$schema", "$async", "$defs", "definitions", "nullable"];
/** The keywords that are added here, and those of the schema that they stand for. */
const reportedKeywords: Record<string, string> = { qvType: "type", qvAbsentProperties: "qvExpressions" };

/** What a reference names, and the document in which that schema's own references start. */
interface Target {
  schema: JsonSchema;
  document: JsonSchema;
}

/** A schema that applies to a value, and the one that has referred to it for the same value. */
interface Application {
  schema: JsonSchema;
  /** Ajv's key for it. */
  key: string;
  outer: Application | undefined;
}

export class SchemaCompiler {
  readonly #ajv = createAjv();
  readonly #documents: readonly JsonSchema[];
  /** The schema that each prepared one was made from, which is what the checks read. */
  readonly #originals = new WeakMap<object, JsonSchema>();
  /** Ajv's key for each prepared schema, by original, and by the key of the outer application with the dotted path. */
  readonly #keys = new Map<JsonSchema, Map<string, string>>();
  #keyCount = 0;

  /** `documents` are the schemas that a `$ref` can name by `$id`. */
  constructor(documents: readonly JsonSchema[]) {
    this.#documents = documents;
    for (const [keyword, check] of Object.entries(FormsKeywordValidators))
      this.#ajv.removeKeyword(keyword).addKeyword({
        keyword,
        validate: this.#adapt(keyword, check),
        // Placeholders are replaced before any other keyword sees the value.
        ...(keyword === "qvResolveVariables" && { modifying: true, before: "$ref" }),
      });
  }

  /** Compiled on first use, and only as far as `path` leads. */
  compile(schema: JsonSchema, path: Path): ValidateFunction {
    return this.#ajv.getSchema(this.#register({ schema, document: schema }, path)) as ValidateFunction;
  }

  #register({ schema, document }: Target, path: Path, outer?: Application): string {
    const keys = this.#keys.get(schema) ?? new Map<string, string>();
    const place = `${outer?.key ?? ""} ${path.join(".")}`;
    let key = keys.get(place);
    if (key === undefined) {
      key = `schema${this.#keyCount++}`;
      this.#keys.set(schema, keys.set(place, key));
      this.#ajv.addSchema(this.#prepare(schema, document, path, { schema, key, outer }) as JsonRecord, key);
    }
    return key;
  }

  /** `outer` is left out for the members of a value, which no other schema applies to yet. */
  #prepare(schema: unknown, document: JsonSchema, path: Path, outer?: Application): unknown {
    if (Array.isArray(schema)) return schema.map((entry) => this.#prepare(entry, document, path, outer));
    if (!isValidObject(schema)) return schema ?? true;
    const { type, $ref, ...prepared }: JsonRecord = path[0] === undefined ? schema : cutDown(schema, path[0]);
    for (const keyword of droppedKeywords) delete prepared[keyword];
    for (const [keyword, value] of Object.entries(prepared))
      if (!this.#isReadable(keyword, value)) delete prepared[keyword];
    if (type) prepared.qvType = type;
    if (typeof $ref === "string") prepared.$ref = this.#resolve($ref, document, path, outer);
    for (const keyword of [...conjunctiveKeywords, ...wholeKeywords]) {
      const subpath = conjunctiveKeywords.includes(keyword) ? path : [];
      const application = memberKeywords.includes(keyword) ? undefined : outer;
      if (keyword in prepared)
        prepared[keyword] = this.#prepare(prepared[keyword], document, subpath, application);
    }
    const constrained = getSchemaProperties(prepared).flatMap(([name, { qvExpressions }]) =>
      qvExpressions ? [name] : [],
    );
    if (constrained.length > 0) prepared.qvAbsentProperties = constrained;
    for (const keyword of ["properties", "patternProperties"]) {
      if (!isValidObject(prepared[keyword])) continue;
      const members = Object.entries(prepared[keyword]).filter(([name]) => isValidPropertyName(name));
      prepared[keyword] = Object.fromEntries(
        members.map(([name, member]) => [name, this.#prepare(member, document, path.slice(1))]),
      );
    }
    this.#originals.set(prepared, schema);
    return prepared;
  }

  /** Ajv refuses a whole schema for one keyword with a value of the wrong kind, such as a minimum given as text. */
  #isReadable(keyword: string, value: unknown): boolean {
    if (keyword === "enum") return readList(value).length > 0;
    const definition = this.#ajv.getKeyword(keyword);
    const types: string[] = typeof definition === "object" ? definition.schemaType : [];
    return types.length === 0 || types.includes(jsonTypeOf(value));
  }

  /**
   * A reference to a schema that isn't there checks nothing, nor does one that leads back to a schema which applies to
   * the value already.
   */
  #resolve(reference: string, document: JsonSchema, path: Path, outer?: Application): string | undefined {
    const target = this.#find(reference, document);
    for (let applied = outer; applied; applied = applied.outer)
      if (applied.schema === target?.schema) return undefined;
    return target && this.#register(target, path, outer);
  }

  #find(reference: unknown, document: JsonSchema): Target | undefined {
    if (typeof reference !== "string") return undefined;
    const named = findSchemaWithId(reference, this.#documents);
    if (named) return { schema: named, document: named };
    const [id, pointer = ""] = reference.split("#");
    const home = id ? findSchemaWithId(id, this.#documents) : document;
    const schema = splitPointer(pointer).reduce<unknown>(getMember, home);
    return home && isValidObject(schema) ? { schema, document: home } : undefined;
  }

  #adapt(keyword: string, check: KeywordCheck<never>): SchemaValidateFunction {
    const originals = this.#originals;
    const validate: SchemaValidateFunction = function (
      this: ValidationContext,
      value,
      data,
      prepared,
      context,
    ) {
      const schema = originals.get(prepared as object) ?? {};
      const findings = check.call(
        this,
        value as never,
        data,
        schema,
        context ?? { instancePath: "", rootData: data },
      );
      const name = reportedKeywords[keyword] ?? keyword;
      validate.errors = findings.map((finding) => ({ ...finding, keyword: name, schemaId: schema.$id }));
      return findings.length === 0;
    };
    return validate;
  }
}

/** `schema` without what it says of itself as a whole, and of other properties than `name`. */
function cutDown(schema: JsonRecord, name: string): JsonRecord {
  const { properties, required, qvUniqueItemProperties, additionalProperties, qvExpressions, ...rest } =
    schema;
  const property = getMember(properties, name);
  const narrow = (names: unknown) => (Array.isArray(names) && names.includes(name) ? [name] : undefined);
  return {
    ...rest,
    properties: property === undefined ? {} : { [name]: property },
    required: narrow(required),
    qvUniqueItemProperties: narrow(qvUniqueItemProperties),
  };
}

function createAjv(): Ajv {
  const isDateOrEmpty = (text: string) => text === "" || isIsoDate(text);
  return new Ajv({
    allErrors: true,
    passContext: true,
    ownProperties: true,
    strict: false,
    meta: false,
    validateSchema: false,
    logger: false,
    multipleOfPrecision: 9,
    formats: { date: isDateOrEmpty, "date-time": isDateOrEmpty },
    code: { optimize: false, regExp: Object.assign(compilePattern, { code: "new RegExp" }) },
  });
}

/** Authors write escapes that Unicode mode refuses. A pattern that no mode can read accepts everything. */
function compilePattern(pattern: string): RegExp {
  for (const flags of ["u", ""]) {
    try {
      return new RegExp(pattern, flags);
    } catch {}
  }
  return /(?:)/;
}

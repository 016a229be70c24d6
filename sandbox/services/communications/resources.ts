import { type Call, type Collection, type Fields, HttpError, type Store } from "#sandbox/kernel";

/** The sandbox has one design domain, which all subscriptions share. */
export const designDomain = "nordwind";

export const states = ["DRAFT", "REVIEW", "APPROVED"] as const;

/** A letter's text. "{{customer.name}}" stands for a value of the data. */
export interface Letter {
  subject: string;
  body: string;
}

export interface Resource {
  id: string;
  name: string;
  type: "lumbxcommunication" | "lumbxcommunicationset" | "lumbxdatasource" | "lumbxoutput" | "samplefile";
  state: (typeof states)[number];
  modifiedDate: string;
  auditedComment?: string;
  metadata: { subtype?: string };
  /** Ids of the resources that it uses. */
  links: string[];
  /** Of a communication its `Letter`, of a data source its `prodDsn`, of an output its format, of a sample its data. */
  content: Fields;
}

export const resourcesIn = (store: Store): Collection<Resource> =>
  store.collection("communications/resources");

/** The resources of the domain that a call names. */
export class Domain {
  readonly #resources: Collection<Resource>;

  constructor(store: Store, { params: { domain } }: Call) {
    if (domain !== designDomain)
      throw notFound(`There is no domain ${domain}; the sandbox has ${designDomain}`);
    this.#resources = resourcesIn(store);
  }

  all(): Resource[] {
    return [...this.#resources.values()];
  }

  get(id = "", type?: Resource["type"]): Resource {
    const resource = this.#resources.get(id);
    if (resource && (!type || resource.type === type)) return resource;
    throw notFound(`There is no ${type ?? "resource"} ${id}`);
  }

  change(resource: Resource, changes: Partial<Resource>): Resource {
    const changed = { ...resource, ...changes, modifiedDate: new Date().toISOString() };
    this.#resources.put(resource.id, changed);
    return changed;
  }

  /** What a resource uses, through at most `depth` links. */
  linked({ links }: Resource, depth = Number.POSITIVE_INFINITY): Resource[] {
    const near = depth > 0 ? links.map((id) => this.get(id)) : [];
    return [...new Set([...near, ...near.flatMap((resource) => this.linked(resource, depth - 1))])];
  }

  /** The names of the data sources that drive a communication or a set. */
  drivers(resource: Resource): string[] {
    return this.linked(resource)
      .filter(({ type }) => type === "lumbxdatasource")
      .map(({ content }) => String(content.prodDsn));
  }
}

export const notFound = (message: string): HttpError =>
  new HttpError(404, message, { errorCode: "NOT_FOUND" });

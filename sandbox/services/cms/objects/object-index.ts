import { type ContentObject, parentsOf, seriesOf } from "./content-object.ts";

/** Finds objects by folder, type and version series, and tells when one of these has changed. */
export class ObjectIndex {
  readonly #folders = new Map<string, Group>();
  readonly #types = new Map<string, Group>();
  /** Only the series of files that have, or had, several versions. */
  readonly #series = new Map<string, Group>();
  #revision = 0;

  /** Grows with each change of any object. */
  get revision(): number {
    return this.#revision;
  }

  /** Indexes an object, replacing its previous state. */
  put(object: ContentObject, before?: ContentObject): void {
    this.#revision++;
    const groups = this.#groupsOf(object);
    for (const group of groups) {
      group.objects.set(object.id, object);
      group.revision++;
    }
    for (const group of before ? this.#groupsOf(before) : []) if (!groups.has(group)) drop(group, object);
  }

  remove(object: ContentObject): void {
    this.#revision++;
    for (const group of this.#groupsOf(object)) drop(group, object);
  }

  folder(id: string): Group {
    return this.#folders.get(id) ?? NOTHING;
  }

  type(name: string): Group {
    return this.#types.get(name) ?? NOTHING;
  }

  /** Versions after the first, which carries the series' id itself. */
  laterVersions(series: string): Iterable<ContentObject> {
    return this.#series.get(series)?.objects.values() ?? [];
  }

  #groupsOf(object: ContentObject): Set<Group> {
    const groups = new Set(parentsOf(object).map((folder) => groupIn(this.#folders, folder)));
    groups.add(groupIn(this.#types, object.type));
    if (object.first_version_id) groups.add(groupIn(this.#series, seriesOf(object)));
    return groups;
  }
}

export interface Group {
  objects: Map<string, ContentObject>;
  /** Grows with each change of a member. */
  revision: number;
}

const NOTHING: Group = { objects: new Map(), revision: 0 };

function drop(group: Group, { id }: ContentObject): void {
  group.objects.delete(id);
  group.revision++;
}

function groupIn(groups: Map<string, Group>, key: string): Group {
  let group = groups.get(key);
  if (!group) {
    group = { objects: new Map(), revision: 0 };
    groups.set(key, group);
  }
  return group;
}

/*
 * Creates sample folders, files, relations and other objects in one subscription. New objects end
 * in put(), which fills in ids, times and people and hands the record to the library; file() calls
 * it once per version and has rendition() register the content. Ids and varied values come from
 * one seeded sequence, so the order of calls decides which object gets which. The date helpers
 * count back from the time that the constructor takes.
 */
import { writeFileSync } from "node:fs";
import { randomFrom, type Sample, type Topic } from "#sandbox/files";
import type { ContentObject, Rendition, Subscription, Traits, Values } from "#sandbox/services/cms";
import { systemAccount } from "#sandbox/tenant";

const MIME_TYPES: Record<Sample["format"], string> = {
  pdf: "application/pdf",
  jpg: "image/jpeg",
  png: "image/png",
  tif: "image/tiff",
  txt: "text/plain",
  json: "application/json",
  csv: "text/csv",
  docx: "application/vnd.openxmlformats-officedocument.wordprocessingml.document",
  xlsx: "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet",
};

const DAY = 24 * 60 * 60 * 1000;

export interface Details {
  type?: string;
  description?: string;
  by?: string;
  owner?: string;
  at: string;
  properties?: Values;
  traits?: Traits;
}

export interface FileDetails extends Details, Pick<Sample, "paragraphs" | "invoice"> {
  size: number;
  topic?: Topic;
  /** Numbers of all versions; the last was made at `at`, those before at an earlier time. */
  versions?: string[];
  /** When the first version was made, and by whom. */
  createdAt?: string;
  createdBy?: string;
}

/** Writes deterministic sample content. Only the dates vary: they are relative to the time of seeding. */
export class ContentWriter {
  readonly random: () => number;
  readonly #subscription: Subscription;
  readonly #now: number;

  /** Another seed gives other ids. */
  /** Ids follow from the seed, so writers that share one would overwrite each other's objects. */
  constructor(subscription: Subscription, now: Date, seed = 1) {
    this.random = randomFrom(seed);
    this.#subscription = subscription;
    this.#now = now.getTime();
  }

  get root(): string {
    return this.#subscription.library.rootId;
  }

  /** The day so many days ago, such as 2026-06-30. */
  day(daysAgo: number): string {
    return new Date(this.#now - daysAgo * DAY).toISOString().slice(0, 10);
  }

  /**
   * Undoes day(): a date counts from its midnight in UTC, so today gives 0 at any hour and
   * tomorrow gives -1.
   */
  daysSince(day: string): number {
    return Math.floor((this.#now - Date.parse(day)) / DAY);
  }

  /** The time on the day so many days ago; a day earlier where it would lie ahead. */
  time(daysAgo: number, clock = "08:00"): string {
    const time = `${this.day(daysAgo)}T${clock}:00.000Z`;
    // If it is 07:00 now, time(0) would give 08:00 today and therefore falls back to yesterday. A
    // time equal to now stays.
    return Date.parse(time) > this.#now ? this.time(daysAgo + 1, clock) : time;
  }

  /** A time of some working day, so many days ago. */
  workTime(daysAgo: number): string {
    // From 07:00 to 16:00, both included. A draw of 125 gives 545 minutes, which the next line
    // turns into 09:05.
    const minutes = 7 * 60 + this.number(0, 9 * 60);
    const clock = `${String(Math.floor(minutes / 60)).padStart(2, "0")}:${String(minutes % 60).padStart(2, "0")}`;
    return this.time(daysAgo, clock);
  }

  number(least: number, most: number): number {
    // Both bounds can come up, provided random() stays below 1: for 0 to 9, a draw of 0.5 gives 5.
    return least + Math.floor(this.random() * (most - least + 1));
  }

  pick<T>(choices: readonly T[]): T {
    // The list must not be empty, or the cast would pass off undefined as a T.
    return choices[this.number(0, choices.length - 1)] as T;
  }

  id(): string {
    const digits = Array.from({ length: 4 }, () =>
      this.number(0, 0xffffffff).toString(16).padStart(8, "0"),
    ).join("");
    // Digits 12 and 16, counted from 0, give way to 4 and a, which mark a random UUID of version
    // 4. Each id takes four draws.
    return `${digits.slice(0, 8)}-${digits.slice(8, 12)}-4${digits.slice(13, 16)}-a${digits.slice(17, 20)}-${digits.slice(20)}`;
  }

  folder(name: string, parent: string, details: Details): ContentObject {
    return this.put({ category: "folder", type: "cms_folder", name, parent_folder_id: parent }, details);
  }

  /** Makes all versions of a file and returns the latest. */
  file(name: string, parent: string, details: FileDetails): ContentObject {
    const {
      versions = ["1.0"],
      createdAt = details.at,
      createdBy = details.by ?? systemAccount.id,
    } = details;
    const [first, last] = [Date.parse(createdAt), Date.parse(details.at)];
    const firstId = this.id();
    const made = versions.map((version, index) => {
      const latest = index === versions.length - 1;
      // Spreads the versions evenly: of three made between 30 and 10 days ago, the middle one is
      // 20 days old. With a single version, || 1 prevents 0 / 0, whose invalid date would make
      // toISOString() throw.
      const time = new Date(first + ((last - first) * index) / (versions.length - 1 || 1)).toISOString();
      // For index 0 the spread of 0 adds no first_version_id. The type cms_file yields to
      // details.type, while created_by and create_time given here win over by and at.
      return this.put(
        {
          id: index ? this.id() : firstId,
          category: "file",
          type: "cms_file",
          name,
          parent_folder_id: parent,
          latest,
          created_by: createdBy,
          create_time: createdAt,
          version_no: version,
          version_label: index ? [] : ["first"],
          ...(index && { first_version_id: firstId }),
          renditions: [this.rendition(name, details)],
        },
        { ...details, at: latest ? details.at : time, by: latest ? details.by : createdBy },
      );
    });
    return made.at(-1) as ContentObject;
  }

  rendition(
    name: string,
    { size, topic = "report", properties = {}, paragraphs, invoice }: Omit<FileDetails, "at">,
    type = "primary",
  ): Rendition {
    // The extension has to be a key of MIME_TYPES, in lower case; anything else leaves the file
    // without a MIME type.
    const format = name.slice(name.lastIndexOf(".") + 1) as Sample["format"];
    const id = this.id();
    // Turns simple values into labelled text, with policy_number as Policy number. Null, lists and
    // other objects are dropped.
    const facts = Object.entries(properties)
      .filter(([, value]) => value !== null && typeof value !== "object")
      .map(([key, value]) => [
        key.replaceAll("_", " ").replace(/^./, (letter) => letter.toUpperCase()),
        String(value),
      ]);
    this.#subscription.files.put({
      id,
      name,
      mimeType: MIME_TYPES[format],
      size,
      generation: "v3",
      sample: {
        format,
        size,
        topic,
        paragraphs,
        invoice,
        title: name.slice(0, name.lastIndexOf(".")),
        facts: Object.fromEntries(facts),
        variant: this.number(0, 40),
      },
    });
    return {
      id: this.id(),
      name,
      blob_id: id,
      mime_type: MIME_TYPES[format],
      rendition_type: type,
      content_size: size,
      source: "FILE_ID",
    };
  }

  /** A primary rendition that holds `value`, stored as the file `id`. */
  jsonRendition(name: string, value: unknown, id = this.id()): Rendition {
    const { files } = this.#subscription;
    const content = Buffer.from(JSON.stringify(value, null, 2));
    const [mimeType, size] = [MIME_TYPES.json, content.length];
    // Unlike rendition(), this writes the bytes at once, and a second call with the same id
    // overwrites them. The size counts bytes, not characters: an ü takes two in UTF-8.
    writeFileSync(files.path(id), content);
    files.put({ id, name, mimeType, size, generation: "v3" });
    return {
      id,
      name,
      blob_id: id,
      mime_type: mimeType,
      rendition_type: "primary",
      content_size: size,
      source: "FILE_ID",
    };
  }

  relation(
    type: string,
    name: string,
    source: ContentObject,
    target: ContentObject,
    properties: Values = {},
  ): void {
    const ends = { source: source.id, target: target.id };
    this.put(
      { category: "relation", type, name, parent_folder_id: null, ...ends },
      { by: source.updated_by, at: source.update_time, properties },
    );
  }

  change(object: ContentObject, changes: Partial<ContentObject>): void {
    // A shallow merge: a given field such as renditions replaces the old one entirely. The object
    // passed in stays as it was, and update_time moves only if it is among the changes.
    this.#subscription.library.put({ ...object, ...changes });
  }

  put(
    object: Pick<ContentObject, "category" | "type" | "name" | "parent_folder_id"> & Partial<ContentObject>,
    {
      type = object.type,
      description,
      by = systemAccount.id,
      owner = by,
      at,
      properties = {},
      traits,
    }: Details,
  ): ContentObject {
    // The object's own fields come after the defaults and win, apart from type. An id is drawn
    // even if the object brings one, so skipping that draw would shift all later ids.
    const record: ContentObject = {
      id: this.id(),
      latest: true,
      created_by: by,
      create_time: at,
      updated_by: by,
      update_time: at,
      owner,
      description: description ?? null,
      properties,
      ...(traits && { traits }),
      ...object,
      type,
    };
    this.#subscription.library.put(record);
    return record;
  }
}

/*
 * Writes the sample content once into a store in a temporary folder and checks it in two ways:
 * every object against the service's own definitions and links, and one file of each format
 * against its promised size. Both tests read what beforeAll() has written, and afterAll() removes
 * the folder.
 */
import { mkdtempSync, rmSync, statSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { FolderStore } from "#sandbox/kernel";
import {
  checkValue,
  completeValues,
  parentsOf,
  type Subscription,
  Subscriptions,
} from "#sandbox/services/cms";
import { mainSubscription } from "#sandbox/tenant";
import { writeContent } from "./content.ts";

const folder = mkdtempSync(join(tmpdir(), "seed-"));
let store: FolderStore;
let subscription: Subscription;

beforeAll(() => {
  store = new FolderStore(folder);
  subscription = Subscriptions.in(store).of({ contractId: mainSubscription.id });
  writeContent(subscription);
});

afterAll(() => {
  store.close();
  rmSync(folder, { recursive: true });
});

test("all sample objects are such as the service itself would take", () => {
  const { definitions, library, files } = subscription;
  // The filter names both values of latest, so that older versions are among the objects.
  const all = library.listType("cms_any", "latest eq true or latest eq false");
  // Keeps the loop from passing on an empty or nearly empty list.
  expect(all.length).toBeGreaterThan(3000);
  for (const object of all) {
    const attributes = definitions.attributesOf(object.type).map(({ attribute }) => attribute);
    // Policies have no value for paperless although it is required, so the check for completeness
    // leaves it out. The attributes used further down still include it.
    const former = attributes.filter(({ name }) => name !== "paperless");
    completeValues(former, object.properties, object.name);
    const groups: [typeof attributes, Record<string, unknown>][] = [[attributes, object.properties]];
    for (const [trait, instances] of Object.entries(object.traits ?? {})) {
      for (const values of Object.values(instances))
        groups.push([definitions.trait(trait).attributes, values]);
    }
    // The object's own values and those of each trait instance go through the same check, each
    // against the attributes it belongs to.
    for (const [known, values] of groups) {
      for (const [name, value] of Object.entries(values)) {
        const attribute = known.find((candidate) => candidate.name === name);
        if (!attribute) throw new Error(`${object.name} has an unknown value ${name}`);
        // checkValue() has to return an equal value, so one that it would convert to something
        // else fails too.
        expect(checkValue(attribute, value), `${name} of ${object.name}`).toEqual(value);
      }
    }
    for (const { trait_name, instance_name } of definitions.requiredTraitsOf(object.type)) {
      expect(object.traits?.[trait_name], object.name).toHaveProperty(instance_name);
    }
    for (const parent of parentsOf(object)) expect(library.find(parent), object.name).toBeDefined();
    for (const { blob_id, content_size } of object.renditions ?? [])
      expect(files.get(blob_id)?.size).toBe(content_size);
    expect(Date.parse(object.update_time), object.name).toBeLessThanOrEqual(Date.now());
  }
});

test("sample files of every format have the size that they promise", async () => {
  const samples = new Map<string, ReturnType<typeof subscription.files.get>>();
  for (const object of subscription.library.listType("cms_file")) {
    const file = subscription.files.get(object.renditions?.[0]?.blob_id ?? "");
    const smallest = samples.get(file?.sample?.format ?? "");
    // Of each format the smallest file stays, so the 12 MB of Claims statistics.csv give way to a
    // smaller table.
    if (file?.sample && (!smallest || file.size < smallest.size)) samples.set(file.sample.format, file);
  }
  // Sorted, because the map keeps the order in which the formats were first met.
  expect([...samples.keys()].sort()).toEqual([
    "csv",
    "docx",
    "jpg",
    "json",
    "pdf",
    "png",
    "tif",
    "txt",
    "xlsx",
  ]);
  for (const file of samples.values()) {
    if (file) expect(statSync(await subscription.files.locate(file)).size, file.name).toBe(file.size);
  }
});

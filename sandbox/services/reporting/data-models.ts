/*
 * Defines the tables that report queries can read: generated sample orders, the files of the
 * caller's library and the process instances of the caller's contract. Each model pairs a fixed
 * description of its columns with a function that builds the rows on demand, so a query sees the
 * store as it is at that moment. Queries are checked against the description alone, before any row
 * exists.
 */
import { randomFrom } from "#sandbox/files";
import type { Caller, Store } from "#sandbox/kernel";
import { Subscriptions } from "#sandbox/services/cms";
import { historyIn } from "#sandbox/services/history";

export type Value = string | number | null;

export type Row = Record<string, Value>;

export type DataType = "string" | "integer" | "float";

/** A table that queries read. */
export interface DataModel {
  name: string;
  path: string;
  version: number;
  /**
   * The keys must be those of the rows, since a query's column names are checked here and then
   * looked up in each row.
   */
  columns: Record<string, DataType>;
  /** As they are now, in the caller's subscription. */
  rows(store: Store, caller: Caller): Row[];
}

/**
 * In milliseconds.
 */
const HOUR = 3_600_000;

const countries = ["Austria", "Denmark", "France", "Germany", "Norway", "Spain", "Sweden"];
/**
 * The repeats are weights: "Shipped" fills three of six places.
 */
const orderStates = ["Shipped", "Shipped", "Shipped", "In Process", "On Hold", "Cancelled"];

const orders: DataModel = {
  name: "Sample Orders Model",
  path: "SampleOrders.data",
  version: 2,
  columns: { ORDERNUMBER: "integer", STATUS: "string", COUNTRY: "string", CREDITLIMIT: "float" },
  rows() {
    // A new generator for each call, instead of a shared one that goes on. The draws are taken in
    // the order status, country, credit limit, so changing that order changes the sample.
    const random = randomFrom(7);
    const pick = (choices: string[]) => choices[Math.floor(random() * choices.length)] ?? null;
    return Array.from({ length: 120 }, (_, index) => ({
      ORDERNUMBER: 10_100 + index,
      STATUS: pick(orderStates),
      COUNTRY: pick(countries),
      CREDITLIMIT: 20_000 + Math.floor(random() * 1200) * 100,
    }));
  },
};

export const documents: DataModel = {
  name: "Library Documents",
  path: "Documents.data",
  version: 1,
  columns: {
    NAME: "string",
    TYPE: "string",
    FORMAT: "string",
    OWNER: "string",
    MONTH: "string",
    BYTES: "integer",
  },
  rows: (store, caller) =>
    Subscriptions.in(store)
      .of(caller)
      .library.listType("cms_file")
      .map(({ name, type, owner, create_time, renditions }) => {
        // A file without a primary rendition stays in the table, with null as its format and size.
        const primary = renditions?.find(({ rendition_type }) => rendition_type === "primary");
        return {
          NAME: name,
          TYPE: type,
          FORMAT: primary?.mime_type ?? null,
          OWNER: owner,
          MONTH: create_time.slice(0, 7),
          BYTES: primary?.content_size ?? null,
        };
      }),
};

export const instances: DataModel = {
  name: "Process Instances",
  path: "Instances.data",
  version: 1,
  columns: {
    NAME: "string",
    PROCESS: "string",
    STATUS: "string",
    STARTEDBY: "string",
    MONTH: "string",
    HOURS: "float",
  },
  rows: (store, { contractId }) =>
    [...historyIn(store).instances.values()]
      .filter((instance) => instance.contractId === contractId && instance.family !== "case")
      .map(
        ({
          name,
          processDefinitionName,
          startUserId,
          startTime,
          durationInMillis,
          endTime,
          deleteReason,
          suspended,
        }) => {
          // A pair for ended and for open instances. `deleteReason` counts only once there is an
          // `endTime`, and `suspended` only until then.
          const [ended, open] = [
            deleteReason ? "Terminated" : "Completed",
            suspended ? "Suspended" : "Running",
          ];
          return {
            NAME: name || "Unnamed",
            PROCESS: processDefinitionName,
            STATUS: endTime ? ended : open,
            STARTEDBY: startUserId,
            MONTH: startTime.slice(0, 7),
            HOURS: durationInMillis === undefined ? null : durationInMillis / HOUR,
          };
        },
      ),
};

export const dataModels = [orders, documents, instances];

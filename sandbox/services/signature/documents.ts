import { rmSync } from "node:fs";
import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { type Sample, sampleContent } from "#sandbox/files";
import { type Caller, type Collection, HttpError, type Store } from "#sandbox/kernel";

/**
 * co converting, ec error converting, ne new, se sent, vi viewed, si signed, sd signed and downloaded, de declined,
 * ca cancelled, xp expired, fa failed.
 */
export type Status = "co" | "ec" | "ne" | "se" | "vi" | "si" | "sd" | "de" | "ca" | "xp" | "fa";

/** A signature image on a page. Points from the top left corner; pages count from 1. */
export interface Placement {
  image: string;
  page: number;
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface Signer {
  /** Signers are invited when all with a lower order have answered. */
  order: number;
  role: "sign" | "approve" | "notify";
  /** Of a group, any one may answer. */
  addresses: string[];
  fullName: string;
  groupName?: string;
  phone?: string;
  passwordHash?: string;
  redirectUrl?: string;
  placements?: Placement[];
  invited?: boolean;
  viewed?: boolean;
  answer?: { email: string; name: string; time: string; declined: boolean };
}

export interface SignatureRequest {
  uuid: string;
  sender: Caller;
  subject: string;
  message: string;
  signers: Signer[];
  /** The workflow execution that waits for the request's end, and the variable that gets the request. */
  trigger?: { executionId: string; variable: string };
}

export interface SignatureDocument {
  uuid: string;
  contractId: string;
  name: string;
  status: Status;
  created: string;
  externalId?: string;
  callbackUrl?: string;
  linkExpireDays?: number;
  autoExpireDays?: number;
  autoDeleteDays?: number;
  /** Says how to make the PDF of a sample document. */
  sample?: Sample;
  request?: SignatureRequest;
  /** The signing log. */
  events: { time: string; text: string }[];
}

export type SentDocument = SignatureDocument & { request: SignatureRequest };

export const DAY_SECONDS = 24 * 60 * 60;

export const isOpen = ({ status }: SignatureDocument): boolean => status === "se" || status === "vi";

export const isSigned = ({ status }: SignatureDocument): boolean => status === "si" || status === "sd";

export const withEvent = <Document extends SignatureDocument>(
  document: Document,
  text: string,
): Document => ({
  ...document,
  events: [...document.events, { time: new Date().toISOString(), text }],
});

/** The documents of all subscriptions, each with its unsigned PDF. */
export class Documents {
  readonly #records: Collection<SignatureDocument>;
  readonly #folder: string;

  constructor(store: Store) {
    this.#records = store.collection("signature/documents");
    this.#folder = store.blobFolder;
  }

  /** Expiry and automatic deletion take effect when a document is read. */
  get(uuid: string): SignatureDocument | undefined {
    const document = this.#records.get(uuid);
    if (!document) return undefined;
    const age = (Date.now() - Date.parse(document.created)) / 1000 / DAY_SECONDS;
    if (age > (document.autoDeleteDays ?? Infinity)) this.delete(uuid);
    else if (isOpen(document) && age > (document.autoExpireDays ?? Infinity)) {
      this.put(withEvent({ ...document, status: "xp" }, "The request expired."));
    }
    return this.#records.get(uuid);
  }

  /** A document of the caller's subscription. */
  require({ contractId }: Caller, uuid = ""): SignatureDocument {
    const document = this.get(uuid);
    if (document?.contractId === contractId) return document;
    throw new HttpError(404, `There is no document ${uuid}`, { errorCode: "NOT_FOUND" });
  }

  /** The newest first. */
  list({ contractId }: Caller): SignatureDocument[] {
    return [...this.#records.values()]
      .flatMap((document) => (document.contractId === contractId ? (this.get(document.uuid) ?? []) : []))
      .reverse()
      .sort((one, other) => other.created.localeCompare(one.created));
  }

  put(document: SignatureDocument): void {
    this.#records.put(document.uuid, document);
  }

  delete(uuid: string): void {
    this.#records.delete(uuid);
    rmSync(this.#path(uuid), { force: true });
  }

  async readPdf({ uuid, sample }: SignatureDocument): Promise<Buffer> {
    return sample ? sampleContent({ ...sample, format: "pdf" }) : readFile(this.#path(uuid));
  }

  writePdf(uuid: string, pdf: Uint8Array): Promise<void> {
    return writeFile(this.#path(uuid), pdf);
  }

  #path(uuid: string): string {
    return join(this.#folder, `signature-${uuid}.pdf`);
  }
}

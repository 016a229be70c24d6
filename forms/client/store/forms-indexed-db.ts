/** The drafts of forms and their checkpoints. */
import { deepCopy, type FormDefinition } from "#forms/definition";
import { newLocalReference } from "../records.ts";
import { IndexedDbStore, type StoredRecord } from "./database.ts";

export type FormRecord = StoredRecord<FormDefinition>;

export interface Checkpoint {
  /** An ISO time, later than that of every earlier checkpoint of the draft. */
  timestamp: string;
  displayName?: string;
  data: FormDefinition;
}

type Identity = Pick<FormDefinition, "namespace" | "name">;

export class FormsIndexedDb extends IndexedDbStore<FormDefinition> {
  /** For each draft, oldest first. */
  readonly #checkpoints: IndexedDbStore<Checkpoint[]>;
  /** Versions that were loaded for filling in. `getForm` finds them, but they are no drafts. */
  readonly #readOnlyForms = new Map<string, FormDefinition>();
  /** Working copies whose last write failed. They stand in for their drafts, so that saving and exporting lose nothing. */
  readonly #unwrittenForms = new Map<string, FormDefinition>();

  constructor(tenant?: string) {
    super("forms", tenant);
    this.#checkpoints = new IndexedDbStore("checkpoints", tenant);
  }

  /** Replaces the draft of the same namespace and name, or adds a draft. Resolves with its reference. */
  async saveForm(data: FormDefinition): Promise<string> {
    const record = await this.write(undefined, (drafts) => ({
      localRef: findDraft(drafts, data)?.localRef ?? newLocalReference(),
      data,
    }));
    this.#unwrittenForms.delete(record.localRef);
    return record.localRef;
  }

  /** Fails for a draft that was deleted. */
  async updateForm(localRef: string, data: FormDefinition): Promise<string> {
    return (await this.modifyForm(localRef, () => data)).localRef;
  }

  /** Stores a designer's working copy as it is when the write's turn comes. */
  async saveWorkingCopy(localRef: string, workingCopy: FormDefinition): Promise<void> {
    try {
      await this.updateForm(localRef, workingCopy);
    } catch (error) {
      this.#unwrittenForms.set(localRef, workingCopy);
      throw error;
    }
  }

  async modifyForm(localRef: string, change: (draft: FormDefinition) => FormDefinition): Promise<FormRecord> {
    const record = await this.modify(localRef, (draft) =>
      change(deepCopy(this.#unwrittenForms.get(localRef)) ?? requireForm(draft, localRef)),
    );
    this.#unwrittenForms.delete(localRef);
    return record;
  }

  /** With a timestamp, the checkpoint of that time. */
  async getForm(localRef: string, timestamp?: string): Promise<FormRecord> {
    const data = timestamp
      ? (await this.getCheckpoints(localRef)).find((entry) => entry.timestamp === timestamp)?.data
      : (deepCopy(this.#readOnlyForms.get(localRef) ?? this.#unwrittenForms.get(localRef)) ??
        (await this.get(localRef))?.data);
    return { localRef, data: requireForm(data, timestamp ? `${localRef} at ${timestamp}` : localRef) };
  }

  async getAllForms(): Promise<FormRecord[]> {
    return (await this.getAll()).map(({ localRef, data }) => ({
      localRef,
      data: deepCopy(this.#unwrittenForms.get(localRef)) ?? data,
    }));
  }

  /** Read from the drafts themselves, so that it follows every change and deletion of one. */
  async isAclInUse(aclRef: string): Promise<boolean> {
    return (await this.getAllForms()).some(({ data }) => data.aclId === aclRef);
  }

  /** The draft of the form with that namespace and name. */
  async findForm(identity: Identity): Promise<FormRecord | undefined> {
    return findDraft(await this.getAllForms(), identity);
  }

  async deleteForm(localRef: string): Promise<void> {
    await this.delete(localRef);
    await this.#checkpoints.delete(localRef);
    this.#readOnlyForms.delete(localRef);
    this.#unwrittenForms.delete(localRef);
  }

  /** A version that is loaded again keeps its reference. */
  addReadOnlyForm(form: FormDefinition): string {
    const isSame = (other: FormDefinition) => other.id === form.id && other.versionId === form.versionId;
    const localRef = [...this.#readOnlyForms].find(([, other]) => isSame(other))?.[0] ?? newLocalReference();
    this.#readOnlyForms.set(localRef, form);
    return localRef;
  }

  /** Stores the draft, and keeps it as the newest of at most `count` checkpoints. */
  async saveCheckpoint(
    localRef: string,
    data: FormDefinition,
    count = 1,
    displayName?: string,
  ): Promise<void> {
    await this.updateForm(localRef, data);
    await this.#checkpoints.modify(localRef, (earlier = []) => {
      const time = Math.max(Date.now(), ...earlier.map(({ timestamp }) => Date.parse(timestamp) + 1));
      const checkpoint = { timestamp: new Date(time).toISOString(), displayName, data };
      return [...earlier, checkpoint].slice(-Math.max(1, count));
    });
  }

  async getCheckpoints(localRef: string): Promise<Checkpoint[]> {
    return (await this.#checkpoints.get(localRef))?.data ?? [];
  }

  /** Removes the checkpoints after the one of that time. */
  async deleteCheckpoints(localRef: string, timestamp: string): Promise<void> {
    await this.#checkpoints.modify(localRef, (all = []) =>
      all.filter((entry) => entry.timestamp <= timestamp),
    );
  }
}

function findDraft(drafts: FormRecord[], { namespace, name }: Identity): FormRecord | undefined {
  return drafts.find(({ data }) => data.namespace === namespace && data.name === name);
}

function requireForm(form: FormDefinition | undefined, reference: string): FormDefinition {
  if (!form) throw new Error(`No form found with the reference ${reference}`);
  return form;
}

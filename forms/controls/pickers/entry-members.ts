import { isRecord, readRecord } from "#base/json";
import { joinPath, type RuntimeRequest, type RuntimeResponse, UI_RUNTIME } from "#forms/protocol";
import { type InputControlElement, RuntimeMessageHelper } from "../core/index.ts";

/**
 * The members of a record that is one entry of a repeating property. The item manager knows only the whole list, so
 * the record's control answers for them, and a change of a member commits the record.
 */
export class EntryMembers {
  /** For the controls of the members. */
  readonly bus: RuntimeMessageHelper;

  constructor(private readonly owner: InputControlElement) {
    const localization = owner.qz5SingletonSendMessageHelper?.localization;
    this.bus = new RuntimeMessageHelper((request) => this.#answer(request), localization);
  }

  async change(path: string, value: unknown, transactionId?: string): Promise<void> {
    await this.owner.commit(withMember(this.owner.value, this.#namesOf(path), value), transactionId);
  }

  /** The controls of these members read them again. */
  async rebind(members: readonly string[]): Promise<void> {
    const { config, itemId, rowIndex, dataSource } = this.owner;
    for (const member of members) {
      const propertyPath = joinPath(config.propertyPath, member);
      const data = { type: "rebind", itemId, rowIndex, propertyPath } as const;
      await this.bus.messageReceivedFromFormClient({ target: UI_RUNTIME, dataSource, data });
    }
  }

  /** Options, formats and placeholders are the same for every entry, and come from the item manager. */
  async #answer(request: RuntimeRequest): Promise<RuntimeResponse | undefined> {
    const { event, propertyPath, value } = request.data;
    if (event === "change") return void (await this.change(propertyPath, value, request.transactionId));
    const answer = await this.owner.qz5SingletonSendMessageHelper?.sendMessageToFormClient(request);
    if (answer?.data?.action !== "setValue") return answer;
    const member = this.#namesOf(propertyPath).reduce(
      (holder: unknown, name) => readRecord(holder)[name],
      this.owner.value,
    );
    return { ...answer, data: { ...answer.data, value: member ?? "", errors: undefined } };
  }

  #namesOf(path: string): string[] {
    return path.slice(this.owner.config.propertyPath.length).split(".").filter(Boolean);
  }
}

function withMember(holder: unknown, [name, ...others]: string[], value: unknown): unknown {
  if (name === undefined) return value;
  const members = isRecord(holder) ? holder : {};
  return { ...members, [name]: withMember(members[name], others, value) };
}

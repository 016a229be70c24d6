import { JsonObject } from "./json.ts";
import { Stream, type Subscribable } from "./stream.ts";
import { ZRError } from "./zr-error.ts";

interface Change {
  property: string;
  oldValue: unknown;
  newValue: unknown;
}

/** The change of one property, or a composite of several such notifications. */
export class ChangeNotification {
  target: object;
  /** A single notification lists itself, so a listener can treat both kinds alike. */
  readonly notifications: readonly ChangeNotification[];
  readonly #change: Change | undefined;

  constructor(target: object, property: string, oldValue: unknown, newValue: unknown);
  constructor(target: object, notifications: readonly ChangeNotification[]);
  constructor(
    target: object,
    content: string | readonly ChangeNotification[],
    oldValue?: unknown,
    newValue?: unknown,
  ) {
    if (typeof content !== "string" && !Array.isArray(content))
      throw new ZRError("Invalid constructor input");
    this.target = target;
    this.notifications = typeof content === "string" ? [this] : content;
    this.#change = typeof content === "string" ? { property: content, oldValue, newValue } : undefined;
  }

  get property(): string {
    return this.#single().property;
  }

  get oldValue(): unknown {
    return this.#single().oldValue;
  }

  get newValue(): unknown {
    return this.#single().newValue;
  }

  /** Takes the new value of a later notification. */
  merge(other: ChangeNotification): void {
    this.#single().newValue = other.newValue;
  }

  #single(): Change {
    if (!this.#change) throw new ZRError("Notification has multiple entries");
    return this.#change;
  }
}

/** The base of model objects that announce their changes. */
export class NotifyingObject extends JsonObject {
  /** Made on first use: most of a document's values are never observed. */
  #stream: Stream<ChangeNotification> | undefined;
  /** The notifications of the running `bulkUpdate`. */
  #collected: ChangeNotification[] | undefined;

  get observable(): Subscribable<ChangeNotification> {
    this.#stream ??= new Stream();
    return this.#stream;
  }

  notify(property: string, oldValue: unknown, newValue: unknown): void {
    this._passOn(new ChangeNotification(this, property, oldValue, newValue));
  }

  /**
   * Emits the changes that `update` makes as one composite, with one entry for each property. Calls don't nest:
   * an inner one ends the batch.
   */
  bulkUpdate(update: () => void): void {
    this.#collected ??= [];
    try {
      update();
    } finally {
      const collected = this.#collected ?? [];
      this.#collected = undefined;
      if (collected[0])
        this.#stream?.next(new ChangeNotification(collected[0].target, byProperty(collected)));
    }
  }

  /** Treats a ready notification like one of `notify`. */
  _passOn(notification: ChangeNotification): void {
    if (this.#collected) {
      this.#collected.push(...notification.notifications);
    } else {
      notification.target = this;
      this.#stream?.next(notification);
    }
  }
}

function byProperty(notifications: readonly ChangeNotification[]): ChangeNotification[] {
  const firsts = new Map<string, ChangeNotification>();
  for (const notification of notifications) {
    const first = firsts.get(notification.property);
    if (first) first.merge(notification);
    else firsts.set(notification.property, notification);
  }
  return [...firsts.values()];
}

interface Change {
  readonly before: unknown;
  after: unknown;
}

/**
 * The one place where fields of shapes get new values. It keeps the value that each field had at first and has
 * at last, so that everything can be undone and redone exactly, any number of times.
 */
export class Changes {
  readonly #byTarget = new Map<object, Map<PropertyKey, Change>>();

  get isEmpty(): boolean {
    return this.#byTarget.size === 0;
  }

  /** The objects that were written to. */
  get targets(): Iterable<object> {
    return this.#byTarget.keys();
  }

  write<Target extends object, Field extends keyof Target>(
    target: Target,
    field: Field,
    value: Target[Field],
  ): void {
    const current = target[field];
    if (Object.is(current, value)) return;
    let fields = this.#byTarget.get(target);
    if (!fields) {
      fields = new Map();
      this.#byTarget.set(target, fields);
    }
    const change = fields.get(field);
    if (change) change.after = value;
    else fields.set(field, { before: current, after: value });
    target[field] = value;
  }

  has<Target extends object>(target: Target, field: keyof Target): boolean {
    return this.#byTarget.get(target)?.has(field) ?? false;
  }

  /** The value that the field had before all this. */
  before<Target extends object, Field extends keyof Target>(target: Target, field: Field): Target[Field] {
    return this.#value(target, field, "before");
  }

  /** The value that the field has after all this, also while it is undone. */
  after<Target extends object, Field extends keyof Target>(target: Target, field: Field): Target[Field] {
    return this.#value(target, field, "after");
  }

  /** Takes over what was changed after all this. */
  append(later: Changes): void {
    for (const [target, fields] of later.#byTarget) {
      const own = this.#byTarget.get(target) ?? new Map<PropertyKey, Change>();
      this.#byTarget.set(target, own);
      for (const [field, { before, after }] of fields)
        own.set(field, { before: (own.get(field) ?? { before }).before, after });
    }
  }

  undo(): void {
    this.#assign("before");
  }

  redo(): void {
    this.#assign("after");
  }

  #value<Target extends object, Field extends keyof Target>(
    target: Target,
    field: Field,
    side: keyof Change,
  ) {
    const change = this.#byTarget.get(target)?.get(field);
    return change ? (change[side] as Target[Field]) : target[field];
  }

  #assign(side: keyof Change): void {
    for (const [target, fields] of this.#byTarget) {
      for (const [field, change] of fields) Reflect.set(target, field, change[side]);
    }
  }
}

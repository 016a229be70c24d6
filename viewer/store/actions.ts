/** A change of state. Types read "<family>/<NAME>". */
export interface Action {
  type: string;
}

/** The slices by name. Read one through its `select`. */
export type ViewerState = Readonly<Record<string, unknown>>;

export type Reducer<State = unknown> = (state: State | undefined, action: Action) => State;

export interface ActionCreator<Fields> {
  (...fields: object extends Fields ? [fields?: Fields] : [fields: Fields]): Action & Fields;
  type: string;
}

export interface Slice<State> {
  name: string;
  reducer(state: State | undefined, action: Action): State;
  /** The initial state while the slice isn't in the store. */
  select(state: ViewerState): State;
}

/** Registers what one action does to a slice. */
type On<State> = <Fields>(
  creator: ActionCreator<Fields>,
  reduce: (state: State, action: Fields) => State,
) => void;

export function defineAction<Fields extends object = object>(type: string): ActionCreator<Fields> {
  const create = (...[fields]: [Fields?]) => ({ ...(fields as Fields), type });
  return Object.assign(create, { type });
}

export function defineSlice<State>(
  name: string,
  initial: State,
  define: (on: On<State>) => void,
): Slice<State> {
  const cases = new Map<string, (state: State, action: never) => State>();
  define(({ type }, reduce) => cases.set(type, reduce));
  return {
    name,
    reducer(state = initial, action) {
      const reduce = cases.get(action.type);
      return reduce ? reduce(state, action as never) : state;
    },
    select: (state) => (state[name] as State | undefined) ?? initial,
  };
}

/** A copy of a record without some keys. */
export function omit<Value>(
  record: Record<string, Value>,
  ...keys: (string | number)[]
): Record<string, Value> {
  const rest = { ...record };
  for (const key of keys) delete rest[key];
  return rest;
}

/** Returns every slice to its initial state. */
export const reset = defineAction("RESET");

/** Closes all documents: slices drop what belongs to them, and their requests end. */
export const closeDocument = defineAction("app/CLOSE_DOCUMENT");

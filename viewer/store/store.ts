/*
 * Builds the viewer's store from slices, on top of zustand, and runs side effects called epics. A
 * dispatch first reduces the state and then passes the action to the epics, which may dispatch in
 * turn; such actions wait until the current one has reached every epic. Slices and epics can be
 * added while the store runs. Closing the document or a reset also aborts the signal shared by
 * work on the open documents.
 */
import { createStore } from "zustand/vanilla";
import { type ApiClient, vLogger } from "#viewer/services";
import type { MessageFormatter } from "#viewer/texts";
import {
  type Action,
  type ActionCreator,
  closeDocument,
  type Reducer,
  reset,
  type Slice,
  type ViewerState,
} from "./actions.ts";

export interface EpicDependencies {
  axios$: ApiClient;
  intl: MessageFormatter;
}

export interface ViewerStore extends EpicDependencies {
  getState(): ViewerState;
  getInitialState(): ViewerState;
  subscribe(listener: (state: ViewerState, previous: ViewerState) => void): () => void;
  /** Reduces at once. Epics see the actions in the order of their dispatch. */
  dispatch(action: Action): void;
  /** Aborts when the documents that are open now are closed. */
  documentSignal(): AbortSignal;
  readonly asyncReducers: Record<string, Reducer>;
  injectReducer<State>(name: string, reducer: Reducer<State>): void;
  /** Starts the epics that are pushed. They see the actions from then on. */
  readonly epicStream: { push(...epics: Epic[]): void };
}

/** A side effect. It is called with every action, after the reducers. */
export type Epic = (action: Action, store: ViewerStore) => unknown;

/** An epic for the actions of one or more creators. */
export function epic<Fields>(
  creators: ActionCreator<Fields> | Pick<ActionCreator<Fields>, "type">[],
  run: (action: Fields, store: ViewerStore) => unknown,
): Epic {
  const types = new Set([creators].flat().map(({ type }) => type));
  // The result of run is passed on, since rootEpic can only report a rejected promise that it gets
  // back.
  return (action, store) => types.has(action.type) && run(action as Fields, store);
}

/** Resolves once the store's state meets a condition. */
export function until(store: ViewerStore, isMet: (state: ViewerState) => unknown): Promise<void> {
  return new Promise((resolve) => {
    const check = () => {
      if (!isMet(store.getState())) return;
      unsubscribe();
      resolve();
    };
    // The subscription comes before the first check because check calls unsubscribe, which must
    // have its value by then. The direct call covers a condition that is already met; one that is
    // never met leaves the promise pending.
    const unsubscribe = store.subscribe(check);
    check();
  });
}

export function createViewerStore(
  slices: Slice<unknown>[],
  dependencies: EpicDependencies,
  initialState: ViewerState = {},
): ViewerStore {
  const staticReducers = Object.fromEntries(slices.map(({ name, reducer }) => [name, reducer]));
  const asyncReducers: Record<string, Reducer> = {};
  const epics: Epic[] = [];
  // Actions that the epics haven't finished with. It is filled only while a dispatch is running.
  const pending: Action[] = [];
  let rootReducer = createRootReducer(staticReducers);
  let documents = new AbortController();
  const { getState, getInitialState, setState, subscribe } = createStore(() =>
    rootReducer(initialState, { type: "INIT" }),
  );

  function rootEpic(action: Action) {
    const report = (error: unknown) => vLogger.error(`A side effect of ${action.type} failed`, error);
    // The copy keeps an epic that is pushed during this action from seeing it; it starts with the
    // next one.
    for (const run of [...epics]) {
      try {
        const result = run(action, store);
        // Promises aren't awaited, so a slow epic doesn't hold up the others, and its failure is
        // still reported.
        if (result instanceof Promise) result.catch(report);
      } catch (error) {
        report(error);
      }
    }
  }

  const store: ViewerStore = {
    ...dependencies,
    getState,
    getInitialState,
    subscribe,
    asyncReducers,
    epicStream: epics,
    documentSignal: () => documents.signal,
    dispatch(action) {
      if (action.type === closeDocument.type || action.type === reset.type) {
        // Work on the old documents is aborted before the state changes. The new controller is in
        // place before the epics run, so a signal they ask for belongs to the next documents.
        documents.abort();
        documents = new AbortController();
      }
      // Nested dispatches also reduce at once, so an epic may read a state that is newer than its
      // action. The true replaces the state instead of merging it, which lets keys disappear.
      setState(rootReducer(getState(), action), true);
      // A length above 1 means that an outer dispatch is in the loop below. That loop also reaches
      // items appended while it runs: if an epic dispatches B during A, B returns here and is
      // handled after A.
      if (pending.push(action) > 1) return;
      for (const next of pending) rootEpic(next);
      pending.length = 0;
    },
    injectReducer(name, reducer) {
      asyncReducers[name] = reducer as Reducer;
      rootReducer = createRootReducer({ ...staticReducers, ...asyncReducers });
      // Gives the new slice its initial state right away, without waiting for the next dispatch. A
      // slice that already has state under this name keeps it as input for the new reducer.
      setState(rootReducer(getState(), { type: "INIT" }), true);
    },
  };
  return store;
}

function createRootReducer(reducers: Record<string, Reducer>): Reducer<ViewerState> {
  return (given = {}, action) => {
    // On a reset each reducer gets undefined and so starts from its initial state, injected slices
    // included.
    const state = action.type === reset.type ? {} : given;
    const slices = Object.entries(reducers).map(
      ([name, reduce]) => [name, reduce(state[name], action)] as const,
    );
    // Returning the same object when no slice has changed keeps subscribers from being notified.
    // The comparison is with given, not state, or a reset would never count as unchanged.
    return slices.every(([name, slice]) => slice === given[name]) ? given : Object.fromEntries(slices);
  };
}

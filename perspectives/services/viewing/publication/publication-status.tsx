/*
 * Connects `PublicationProvider` to React. `useProvider` starts a provider for an object and
 * copies each state of its store into component state, from which the status line and the choices
 * are drawn. The buttons change nothing locally: they call the provider or its store, and the
 * result comes back through the same subscription.
 */
import { CircularProgress, styled } from "@mui/material";
import { useEffect, useState } from "react";
import { formatDateTimes } from "#base/date";
import type { ContentObject } from "#content/objects";
import type { Publication } from "#content/publications";
import { useAppContext } from "#shell/context";
import { Tag } from "#shell/widgets";
import { TransientButton } from "../transient-button.tsx";
import {
  activityTexts,
  noRendition,
  type ProviderOptions,
  type ProviderState,
  PublicationProvider,
} from "./publication-provider.ts";
import { keepsViewerData } from "./viewer-data.ts";

/**
 * A snapshot of the state together with the provider it came from, so one prop carries both the
 * data and the methods.
 */
export interface Provided extends ProviderState {
  provider: PublicationProvider;
}

/** Looks for the publication of an object, as long as the component shows that object. */
export function useProvider(
  docObject: ContentObject | undefined,
  { rendition, inMarkupId, loadFirstPub }: ProviderOptions,
): Provided | undefined {
  // Stays undefined until the provider's first change, and for good if no object is ever given.
  const [provided, setProvided] = useState<Provided>();
  // The options are taken apart into single dependencies because callers pass a new object at each
  // render, which would otherwise restart the lookup every time.
  useEffect(() => {
    if (!docObject) return;
    const life = new AbortController();
    const provider = new PublicationProvider(docObject, { rendition, inMarkupId, loadFirstPub }, life.signal);
    // Has to come before `find()`: the store reports changes only, not its present state, and
    // `find()` makes its first change at once.
    const unsubscribe = provider.store.subscribe((state) => setProvided({ ...state, provider }));
    void provider.find();
    return () => {
      // Unsubscribing first keeps the messages of the aborted requests from reaching a component
      // that has moved on to another object.
      unsubscribe();
      life.abort();
    };
  }, [docObject, rendition, inMarkupId, loadFirstPub]);
  return provided;
}

/**
 * The state can also hold a failed publication, so its presence alone doesn't mean that it can be
 * shown. The same object is handed on, not a copy, so effects can depend on it.
 */
export const completeOf = (provided: Provided | undefined): Publication | undefined =>
  provided?.publication?.status === "Complete" ? provided.publication : undefined;

export const PublicationStatusTag = ({ status }: Pick<Publication, "status">) => (
  <Tag tone={status === "Complete" ? "done" : status === "Failed" ? "failed" : undefined}>{status}</Tag>
);

/**
 * Only the text may shrink and wrap; the other children keep their size. The colour of failures
 * hangs on the "alert" role.
 */
const Line = styled("div")(({ theme }) => ({
  display: "flex",
  alignItems: "center",
  gap: 8,
  maxWidth: 720,
  color: theme.vars.palette.soft,
  overflowWrap: "anywhere",
  "&[role=alert]": { color: theme.vars.palette.failed },
  "&[data-border=true]": { outline: "1px solid red" },
  "& > :not(.text)": { flex: "none" },
}));

/** A message, until the user clears it. Nearly all tell of failures. */
export const MessageLine = ({ message, onClear }: { message: string; onClear(): void }) =>
  message && (
    <Line role={message === noRendition ? "status" : "alert"}>
      <span className="text">{message}</span>
      <TransientButton onClick={onClear}>Clear</TransientButton>
    </Line>
  );

/** What the provider is doing, or else its message. */
export function PublicationStatusLine({
  provided: { provider, activity, publication, message },
}: {
  provided: Provided;
}) {
  const showBorder = useAppContext((appCtx) => appCtx.showBorder);
  // A publication takes precedence over the activity, because `send` is still busy storing the
  // record after the publication has arrived.
  if (!activity || publication)
    return <MessageLine message={message} onClear={() => provider.store.setState({ message: "" })} />;
  return (
    <Line role="status" data-border={showBorder}>
      <CircularProgress size={14} aria-hidden />
      {activityTexts[activity]}
    </Line>
  );
}

/** The ways on when there is no complete publication: choosing one of several, making one, or looking again. */
export function PublicationChoices({ provided }: { provided: Provided }) {
  const { provider, activity, publicationArray, primary, needsPublication } = provided;
  // Without a primary rendition `send` has nothing to transmit, so only "Check again" is offered.
  const canPublish = primary && needsPublication;
  // Hidden during an activity, so that no second run can start and write to the same store.
  if (activity || completeOf(provided)) return null;
  // The provider empties this list as soon as one is chosen. If that one can't be read, "Check
  // again" brings the list back.
  if (publicationArray.length > 0) {
    return publicationArray.map((publication) => (
      <Line key={publication.id}>
        <TransientButton onClick={() => provider.choose(publication)}>{publication.id}</TransientButton>
        {formatDateTimes(publication.created, false)}
        <PublicationStatusTag status={publication.status} />
      </Line>
    ));
  }
  return (
    <Line>
      {canPublish && (
        <TransientButton variant="contained" color="primary" onClick={() => provider.send("default")}>
          Publish for viewing
        </TransientButton>
      )}
      {canPublish && keepsViewerData() && (
        <TransientButton onClick={() => provider.send("temp")}>Publish temporarily</TransientButton>
      )}
      <TransientButton onClick={() => provider.find()}>Check again</TransientButton>
    </Line>
  );
}

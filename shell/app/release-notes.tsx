import { Link } from "@mui/material";
import { Suspense, use, useState } from "react";
import { installationSetting } from "#shell/settings";
import { showReleaseNotes, useStart } from "#shell/start";
import { DialogFrame, onDemand } from "#shell/widgets";

const Markdown = onDemand(() => import("react-markdown"));

const notFound =
  "### Could not fetch the ***Release Notes***, check if they are present in the *Public* folder";

async function fetchNotes(): Promise<string> {
  const answer = await fetch("./RELEASE.MD");
  const text = answer.ok ? await answer.text() : "";
  // Some servers answer with the app's page instead of the notes.
  return !text || /<!DOCTYPE/i.test(text) ? notFound : text;
}

const links = [
  ["Updates and discussion", installationSetting("REACT_APP_UPDATE_URL")],
  ["Developer site", installationSetting("REACT_APP_DEV_URL")],
].filter(([, address]) => address);

/** What is new in this version. */
export function ReleaseNotes() {
  return useStart((start) => start.releaseNotesOpen) && <NotesDialog />;
}

function NotesDialog() {
  const [text] = useState(fetchNotes);
  return (
    <DialogFrame open title="Release notes" closeLabel="Close" onClose={() => showReleaseNotes(false)}>
      <Suspense>
        <Notes text={text} />
      </Suspense>
      {links.map(([label, address]) => (
        <p key={label}>
          <Link href={address} target="_blank" rel="noreferrer">
            {label}
          </Link>
        </p>
      ))}
    </DialogFrame>
  );
}

const Notes = ({ text }: { text: Promise<string> }) => <Markdown>{use(text)}</Markdown>;

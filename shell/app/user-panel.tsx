/*
 * Shows a popover with the user's name, e-mail address, groups and roles, and footer buttons for
 * release notes, developer tools and signing in or out. Identity comes from the app context,
 * memberships from the start data; the caller owns the open state and gets onClose. Signing out
 * goes through confirmLeave, then a look at running session work and, if there is some, a dialog,
 * before that work is ended and the session left.
 */
import { Button, Popover, styled } from "@mui/material";
import { useState } from "react";
import { useAppContext } from "#shell/context";
import { signOut, startSignIn } from "#shell/signin";
import { showReleaseNotes, type TokenEntry, useStart } from "#shell/start";
import { tokens } from "#shell/theme";
import { ConfirmationDialog, confirmLeave, endSessionWork, listSessionWork } from "#shell/widgets";

/**
 * Header and footer keep their height when space runs short; the lists between them shrink and
 * scroll, because they alone have overflow set.
 */
const Panel = styled("div")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  width: tokens.width.field,
  maxHeight: "calc(100vh - 80px)",
  "& header, & footer": { padding: "12px 16px" },
  "& h2, & h3, & p": { margin: 0 },
  "& h2": theme.typography.h2,
  "& p": { color: theme.vars.palette.soft, overflowWrap: "anywhere" },
  "& .lists": { overflow: "auto", padding: "0 16px", borderBlock: `1px solid ${theme.vars.palette.line}` },
  "& h3": { ...theme.typography.overline, color: theme.vars.palette.faint, margin: "10px 0 2px" },
  "& ul": { listStyle: "none", margin: "0 0 10px", padding: 0 },
  "& li": { display: "flex", justifyContent: "space-between", gap: 12, lineHeight: "24px" },
  "& li small": { ...theme.typography.caption, lineHeight: "inherit", color: theme.vars.palette.soft },
  "& footer": { display: "flex", justifyContent: "space-between" },
}));

/**
 * The key joins name and source, so the same name from two sources gives two distinct rows.
 */
function Memberships({ title, entries }: { title: string; entries: TokenEntry[] }) {
  return (
    <section aria-label={title}>
      <h3>{title}</h3>
      <ul>
        {entries.map(({ name, source }) => (
          <li key={`${name}@${source}`}>
            {name}
            <small>{source}</small>
          </li>
        ))}
        {entries.length === 0 && <li>None</li>}
      </ul>
    </section>
  );
}

/** Asks before work is lost that goes on while the screens change. */
function SignOut() {
  const [question, setQuestion] = useState({ isOpen: false, work: "" });
  const leave = () => {
    endSessionWork();
    void signOut();
  };
  // Passed to confirmLeave as a callback, so the work is listed when that calls it, not when the
  // button renders. Without any work, no question is asked.
  const ask = () => {
    const work = listSessionWork();
    if (work.length > 0) setQuestion({ isOpen: true, work: work.join(", ") });
    else leave();
  };
  return (
    <>
      <Button onClick={() => confirmLeave(ask)}>Sign out</Button>
      <ConfirmationDialog
        danger
        dialogOpen={question.isOpen}
        onDialogClose={(isConfirmed) => {
          // The work's text stays in the state, so the message keeps its list when the dialog
          // closes. Cancelling ends here, with the work untouched.
          setQuestion({ ...question, isOpen: false });
          if (isConfirmed) leave();
        }}
        title="Sign out"
        buttonCaption="Sign out"
      >
        What isn't finished or saved will be lost: {question.work}.
      </ConfirmationDialog>
    </>
  );
}

/** Who is signed in, and what the platform lets this person do. */
export function UserPanel({ open, onClose }: { open: boolean; onClose(): void }) {
  // With a token the footer offers signing out; without one, signing in, except in a demo, which
  // then gets neither button.
  const { userName, email, token, isDemoEnv } = useAppContext();
  const { groups, roles } = useStart();
  // The panel's bottom edge is anchored 40px above the window's. In a window 900px high that is
  // 860, and the panel's limit of 820 leaves 40 above it.
  return (
    <Popover
      open={open}
      onClose={onClose}
      anchorReference="anchorPosition"
      anchorPosition={{ left: 8, top: window.innerHeight - 40 }}
      transformOrigin={{ vertical: "bottom", horizontal: "left" }}
      slotProps={{ paper: { "aria-label": "User", role: "dialog" } }}
    >
      <Panel>
        <header>
          <h2>{userName}</h2>
          <p>{email}</p>
        </header>
        <div className="lists">
          <Memberships title="Groups" entries={groups} />
          <Memberships title="Roles" entries={roles} />
        </div>
        <footer>
          <Button
            variant="text"
            onClick={() => {
              onClose();
              showReleaseNotes(true);
            }}
          >
            Release notes
          </Button>
          {window.DesktopBridge && (
            <Button
              variant="text"
              onClick={() => {
                onClose();
                // The check around the button doesn't narrow the type inside this later callback,
                // hence the second one.
                void window.DesktopBridge?.invoke("appMessage", "consoleOpen");
              }}
            >
              Developer tools
            </Button>
          )}
          {token && <SignOut />}
          {!token && !isDemoEnv && <Button onClick={startSignIn}>Sign in</Button>}
        </footer>
      </Panel>
    </Popover>
  );
}

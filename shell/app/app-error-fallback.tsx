/*
 * Turns whatever was thrown into a readable message and offers ways out: sign in again, log the
 * error, show its details or reload. The message is the short form, while the details hold the
 * stack or the whole object.
 */
import { Button, styled } from "@mui/material";
import { tokens } from "#shell/theme";

/**
 * The styles read the app's own palette, so the page has to be rendered within its theme. Long
 * messages wrap and scroll inside their box.
 */
const Page = styled("div")(({ theme }) => ({
  height: "100%",
  display: "grid",
  placeItems: "center",
  background: theme.vars.palette.ground,
  "& section": {
    width: tokens.width.dialog,
    maxWidth: "calc(100% - 32px)",
    padding: "16px 20px 20px",
    borderRadius: tokens.radius.panel,
    border: `1px solid ${theme.vars.palette.line}`,
    background: theme.vars.palette.surface,
  },
  "& h1": { ...theme.typography.h2, margin: 0 },
  "& pre": {
    margin: "8px 0 16px",
    maxHeight: 300,
    overflow: "auto",
    whiteSpace: "pre-wrap",
    overflowWrap: "anywhere",
    color: theme.vars.palette.failed,
  },
  "& .actions": { display: "flex", flexWrap: "wrap", gap: 8 },
}));

export interface AppErrorFallbackProps {
  error: unknown;
  /** The text for an error without a message. */
  unnamed: string;
  /** Loading it discards the stored tokens and starts a new sign-in. */
  signInAddress: string;
}

/** Shown in place of a page that failed to render. */
export function AppErrorFallback({ error, unnamed, signInAddress }: AppErrorFallbackProps) {
  // A string is wrapped so that it can be read like an object with a message.
  const thrown = (typeof error === "string" ? { message: error } : error) as Partial<Record<string, unknown>>;
  // Some errors carry the real one in a field: { error: { message: "x" } } shows "x". Empty
  // messages are passed over too, down to the unnamed text.
  const inner = thrown.error as { message?: string } | undefined;
  // Errors need their own case, since JSON.stringify skips their message and stack and would give
  // {} for a plain one.
  const text = error instanceof Error ? (error.stack ?? String(error)) : JSON.stringify(error, null, 2);
  return (
    <Page>
      <section role="alert">
        <h1>Something went wrong:</h1>
        <pre>{String(thrown.message || inner?.message || unnamed)}</pre>
        <div className="actions">
          <Button onClick={() => window.location.assign(signInAddress)}>Reset login</Button>
          <Button onClick={() => console.log(error)}>Push the error to console</Button>
          <Button onClick={() => window.alert(text)}>Show error</Button>
          <Button variant="contained" color="primary" onClick={() => window.location.reload()}>
            Refresh app
          </Button>
        </div>
      </section>
    </Page>
  );
}

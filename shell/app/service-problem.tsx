import { Button, IconButton, styled } from "@mui/material";
import { XIcon } from "@phosphor-icons/react";
import { useAppContext } from "#shell/context";
import { Message, signInAnew } from "#shell/signin";
import { tryAgain, useStart } from "#shell/start";
import { tokens } from "#shell/theme";

const Floating = styled("div")(({ theme }) => ({
  position: "fixed",
  top: 48,
  left: "50%",
  translate: "-50%",
  zIndex: theme.zIndex.snackbar,
  display: "flex",
  alignItems: "center",
  gap: 8,
  maxWidth: "min(720px, calc(100% - 32px))",
  paddingRight: 8,
  "& > button": { flex: "none" },
  borderRadius: tokens.radius.panel,
  background: theme.vars.palette.failedSoft,
  boxShadow: tokens.shadow.dialog,
}));

/** Without the first call the app knows neither the tenant's categories nor its content storage. */
export function ServiceProblem() {
  const { serviceProblem, tokenRefused } = useStart();
  const baseUrl = useAppContext((appCtx) => appCtx.baseUrl);
  if (serviceProblem === null) return null;
  return (
    <Floating>
      <Message kind="failed" title="The content service can't be used" text={baseUrl + serviceProblem} />
      {tokenRefused ? (
        <Button onClick={signInAnew}>Sign in again</Button>
      ) : (
        <Button onClick={tryAgain}>Try again</Button>
      )}
      <IconButton aria-label="Close" onClick={() => useStart.setState({ serviceProblem: null })}>
        <XIcon size={16} />
      </IconButton>
    </Floating>
  );
}

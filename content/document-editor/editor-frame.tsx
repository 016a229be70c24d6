import { Alert, styled } from "@mui/material";
import { useState } from "react";
import { failure, type Result, success } from "#base/result";
import { appContext, settingAdvice } from "#shell/context";
import { readCommunicationsSettings } from "#shell/credentials";
import { readTokenClaims } from "#shell/signin";
import { AsyncUnsavedGuard } from "#shell/widgets";
import { editorFrameId, hasUnsavedDocument } from "./document-check.ts";

const Frame = styled("iframe")(({ theme }) => ({
  display: "block",
  flex: 1,
  width: "100%",
  height: "100%",
  minHeight: 0,
  border: `1px solid ${theme.vars.palette.line}`,
  borderRadius: theme.shape.borderRadius,
}));

/** All but the navigation of the app's window: a link there would take unsaved work along. */
const permissions =
  "allow-scripts allow-same-origin allow-forms allow-modals allow-popups allow-popups-to-escape-sandbox allow-downloads";

/** The editor's page for a communication. Without an address of its own, the editor lies on the service's. */
export function documentEditorUrl(resourceId: string): Result<string> {
  const appCtx = appContext();
  const { tovrelUrl, url, subscriptionId, domain } = readCommunicationsSettings(appCtx);
  const address = (tovrelUrl || url || appCtx.baseUrl).replace(/\/+$/, "");
  if (!domain || !/^https?:/i.test(address) || !URL.canParse(address))
    return failure(
      settingAdvice(
        "Enter the design domain and the editor's web address in App Config, under Communications.",
      ),
    );
  const subscription = subscriptionId || readTokenClaims(appCtx.token).contract_id || "";
  const path = [domain, resourceId].map(encodeURIComponent).join("/");
  return success(
    `${address}/design/index.html?subscription-name=${encodeURIComponent(subscription)}#/open/${path}`,
  );
}

/** The document editor of the communications service. Leaving it with unsaved changes asks first. */
export function EditorFrame({ url }: { url: Result<string> }) {
  const [discards, setDiscards] = useState(0);
  if (!url.ok) return <Alert severity="error">{url.reason}</Alert>;
  // Addresses differ only in their fragment, which wouldn't load the page anew.
  return (
    <GuardedFrame
      key={`${discards} ${url.data}`}
      src={url.data}
      onDiscard={() => setDiscards(discards + 1)}
    />
  );
}

function GuardedFrame({ src, onDiscard }: { src: string; onDiscard(): void }) {
  const [isLoaded, setIsLoaded] = useState(false);
  return (
    <>
      <Frame
        id={editorFrameId}
        title="Document editor"
        src={src}
        sandbox={permissions}
        onLoad={() => setIsLoaded(true)}
      />
      {isLoaded && (
        <AsyncUnsavedGuard hasChanges={hasUnsavedDocument} onDiscard={onDiscard}>
          <p>The document has changes that aren't saved.</p>
        </AsyncUnsavedGuard>
      )}
    </>
  );
}

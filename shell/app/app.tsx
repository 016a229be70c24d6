/*
 * Puts the frame together with the dialogs and notices that can appear over it. The frame's
 * buttons either open the configuration panel or set which of two dialogs is open.
 */
import { Suspense, useState } from "react";
import { useAppContext } from "#shell/context";
import { Frame } from "#shell/frame";
import { openPanel } from "#shell/perspective";
import { regionOf } from "#shell/settings";
import { onDemandDialog } from "#shell/widgets";
import { appConfigPanel } from "./app-config-panel.ts";
import { ReleaseNotes } from "./release-notes.tsx";
import { ServiceProblem } from "./service-problem.tsx";
import { SessionExpired, SessionReplaced, SignInFailed } from "./session-dialogs.tsx";
import { StorageQuestion } from "./storage-question.tsx";
import { UserPanel } from "./user-panel.tsx";

/**
 * Its code is imported separately, which is why it is rendered inside a Suspense.
 */
const LoginDialog = onDemandDialog(() => import("./login-dialog.tsx"));

/** The name of the region, or the host where the platform runs elsewhere. */
function placeName(baseUrl: string): string {
  const region = regionOf(baseUrl);
  // The pattern cuts all up to the last double slash. The scheme goes, but a path behind the host
  // would remain.
  return region ? `${region.name} (${region.region})` : baseUrl.replace(/^.*\/\//, "");
}

/** The app of a developer who is signed in. */
export function App() {
  const { userName, baseUrl } = useAppContext();
  // One state for both, so the login dialog and the user panel can't be open together. The panel
  // stays mounted and gets a flag, while the dialog is mounted only when opened.
  const [opened, setOpened] = useState<"login" | "user" | null>(null);
  const close = () => setOpened(null);
  return (
    <>
      <Frame
        user={userName}
        region={placeName(baseUrl)}
        onLogin={() => setOpened("login")}
        onConfig={() => openPanel(appConfigPanel.id, {})}
        onUser={() => setOpened("user")}
      />
      <ServiceProblem />
      <SessionExpired />
      <SessionReplaced />
      <SignInFailed />
      <UserPanel open={opened === "user"} onClose={close} />
      <Suspense>{opened === "login" && <LoginDialog onClose={close} />}</Suspense>
      <ReleaseNotes />
      <StorageQuestion />
    </>
  );
}

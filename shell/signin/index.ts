export { Field } from "./field.tsx";
export { useLoginDraft } from "./login-draft.ts";
export { LoginFields } from "./login-fields.tsx";
export { LoginForm } from "./login-form.tsx";
export { Message } from "./message.tsx";
export { writeSettingsFile } from "./settings-file.ts";
export { ImportMessage, SettingsFileActions } from "./settings-file-actions.tsx";
export { storagePrefix } from "./sign-in-config.ts";
export { SignInGate } from "./sign-in-gate.tsx";
export { explainSignInError, findPlatformProblem, type SignInProblem } from "./sign-in-problem.ts";
export {
  acceptToken,
  endSession,
  prepareSignIn,
  signInAnew,
  signOut,
  startSignIn,
  useSignIn,
} from "./sign-in-store.ts";
export { readTokenClaims } from "./token-claims.ts";

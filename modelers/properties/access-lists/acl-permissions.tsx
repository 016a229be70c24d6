/*
 * Wraps the custom element `acl-modeler` in a popup form. The element gets its configuration once
 * as JSON and reports changes by the event `getAclData`, which the form copies into the draft. On
 * save, `write` checks the draft; a refusal raises a counter in it, and an effect of the form then
 * tells the element to reveal the error.
 */
import { useEffect, useEffectEvent, useLayoutEffect, useRef } from "react";
import { type JsonRecord, readRecord } from "#base/json";
import { type AclModelerElement, countGrants, findAccessError, readLists } from "#modelers/access-lists";
import { type FormProps, type PropertyPopup, popupEditor, useModeler } from "#modelers/frame";

interface AclDraft {
  /** As stored, until the embedded editor reports a change. */
  readonly aclData: readonly JsonRecord[];
  /**
   * Lets `write` hand back the stored value itself when nothing was changed.
   */
  readonly isEdited: boolean;
  /**
   * A count and not a flag, so that a second refusal in a row runs the effect again.
   */
  readonly refusedSaves: number;
}

/** Embeds `acl-modeler`, which holds the editing state, and keeps the lists that it reports. */
function AclForm({ draft, entry, onChange }: FormProps<AclDraft>) {
  const { root } = useModeler();
  const container = useRef<HTMLDivElement>(null);
  const editor = useRef<AclModelerElement>(undefined);
  // The listener is attached once, but this sees the current draft and `onChange`. An event
  // without `aclData` keeps the draft's lists; one with lists of another form is ignored.
  const receive = useEffectEvent((event: Event) => {
    const aclData = readLists(readRecord((event as CustomEvent).detail).aclData ?? draft.aclData);
    if (aclData) onChange({ ...draft, aclData, isEdited: true });
  });
  useLayoutEffect(() => {
    const { roleAssignmentType, accessType, aclCustomCSSURL, showAclDropdown } = entry.config;
    const element = document.createElement("acl-modeler");
    element.id = "acl-modeler";
    element.aclConfiguration = JSON.stringify({
      roleAssignmentType,
      accessType,
      aclData: readLists(entry.value),
      parentShadowRootTagName: root.host.localName,
      aclCustomCSS: aclCustomCSSURL,
      showAclDropdown: Boolean(showAclDropdown),
    });
    // Attached before the element enters the page, so that an event it sends on connecting isn't
    // missed.
    element.addEventListener("getAclData", (event) => receive(event));
    container.current?.append(element);
    editor.current = element;
    return () => element.remove();
  }, [entry, root]);
  useEffect(() => {
    // The count is 0 when the popup opens, so no error is revealed before a save.
    if (draft.refusedSaves > 0) editor.current?.revealError();
  }, [draft.refusedSaves]);
  return <div ref={container} />;
}

/** The access lists of the model and of its instances. */
export const aclPermissions: PropertyPopup = {
  type: "acl-permissions",
  ...popupEditor<AclDraft>({
    size: "large",
    className: "modal-acl",
    titleClassName: "acl-permission-modal-title",
    errorBannerClass: "acl-error",
    read(value) {
      const aclData = readLists(value);
      return aclData && { aclData, isEdited: false, refusedSaves: 0 };
    },
    write(draft, { config, value }) {
      const { aclData, isEdited, refusedSaves } = draft;
      const error = findAccessError(aclData, config.accessType ?? "userAccess");
      if (error) return { error: error.message, draft: { ...draft, refusedSaves: refusedSaves + 1 } };
      if (!isEdited) return { value };
      // An edit that removes the last grant stores an empty list, not lists without grants.
      return { value: countGrants(aclData) > 0 ? aclData : [] };
    },
    Form: AclForm,
  }),
};

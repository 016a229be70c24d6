/*
 * Draws the inside of a dialog from the opener's properties and reports the button that closed it.
 * The dialog type selects a table of id suffixes and button roles, and the rendering follows that
 * table for the header, body and footer. A click either runs the button's own action or closes the
 * dialog through `response` with a result. The check box is the one piece of local state, and its
 * value travels in that result.
 */
import { type MouseEvent, useState } from "react";
import { serviceInjector } from "../base/config.ts";
import { LanguageService } from "../base/language-service.ts";
import { ZRButtonComponent } from "./button.tsx";
import { DialogButton, type DialogLayoutProps } from "./dialog.ts";
import { ZRIcon } from "./icon.tsx";

const buttonCodes = {
  primary: DialogButton.PRIMARY,
  secondary: DialogButton.SECONDARY,
  tertiary: DialogButton.TERTIARY,
};
type ButtonRole = keyof typeof buttonCodes;

/** The suffixes of a layout's element ids, after "<elemId>-defaultdialog-layout". */
interface Layout {
  whole: string;
  /**
   * Also the stem for the ids of the icon's box and the title: "-lightweight-header" gives
   * "-lightweight-header-text".
   */
  header: string;
  /** Followed by the icon's name. A window has no icon. */
  icon?: string;
  footer: string;
  /** These two are followed by the button's role. */
  buttonBox: string;
  button: string;
  /**
   * In display order. A button that the opener passes for a role not listed here isn't shown.
   */
  roles: ButtonRole[];
  /**
   * When absent, the button falls back to its own default, "basic".
   */
  sizeFactor?: string;
}

/**
 * Shared by windows and panels. The body is drawn when the chosen layout is this very object, so a
 * copy of it in the table would lose the body.
 */
const windowLayout: Layout = {
  whole: "-modal-window",
  header: "-modal-window-header",
  footer: "-modal-window-footer",
  buttonBox: "-modal-window-buttons-",
  button: "-modal-window-button-",
  roles: ["primary", "secondary"],
};

const layouts = {
  ModalMessage: {
    whole: "-modal-window",
    header: "-header",
    icon: "-icon-",
    footer: "-buttons",
    buttonBox: "-buttons-action-",
    button: "-common-button-",
    roles: ["primary", "secondary", "tertiary"],
  },
  LightWeightMessage: {
    whole: "-lightweight",
    header: "-lightweight-header",
    icon: "-lightweight-header-icon-",
    footer: "-lightweight-buttons",
    buttonBox: "-lightweight-buttons-action-",
    button: "-lightweight-buttons-action-common-",
    roles: ["primary", "secondary"],
    sizeFactor: "micro",
  },
  ModalWindow: windowLayout,
  Panel: windowLayout,
} satisfies Record<string, Layout>;

/**
 * Statuses whose icon has a different name. "Error" needs no entry, because `ZRIcon` retries an
 * unknown name in lower case and finds "error".
 */
const statusIcons = new Map(
  Object.entries({ Confirmation: "help", Waiting: "relative", HardError: "error" }),
);

/** The standard content of a dialog: a message, a one-line message, or a window with the opener's own body. */
export function DefaultDialog({ elemId, properties, response }: DialogLayoutProps) {
  const { dialogType, dialogStatus = "", titleText, msgText, progressMessages = [], checkBox } = properties;
  const layout: Layout = layouts[dialogType];
  // The text, the progress lines and the spinner depend on this, so a "LightWeightMessage" shows
  // its title but not `msgText`.
  const isMessage = dialogType === "ModalMessage";
  const iconName = statusIcons.get(dialogStatus) ?? dialogStatus;
  // For the element id "zr-dialog-1" and the suffix "-buttons", this gives
  // "zr-dialog-1-defaultdialog-layout-buttons".
  const id = (suffix: string) => `${elemId}-defaultdialog-layout${suffix}`;
  // The opener's value counts at the first render. After that the user's choice is kept here, even
  // if the properties change.
  const [checkboxChecked, setChecked] = useState(checkBox?.checked ?? false);

  // The result carries either the state of the check box or the native click event, not both. An
  // unticked box still reports `checkboxChecked: false`, since the test is whether the dialog has
  // a check box.
  const close = (role: ButtonRole, { nativeEvent: mouseEvent }: MouseEvent) =>
    response.close({
      button: buttonCodes[role],
      component: "Dialog",
      layout: "Default",
      ...(checkBox ? { checkboxChecked } : { mouseEvent }),
    });
  // A role without properties yields undefined, which React skips. A button with an `action`
  // leaves the dialog open unless the action itself closes it. The tertiary role is drawn with the
  // "secondary" look but still reports its own code, 3.
  const buttons = layout.roles.map((role) => {
    const button = properties[`${role}Button`];
    return (
      button && (
        <div key={role} id={id(layout.buttonBox + role)}>
          <ZRButtonComponent
            id={id(layout.button + role)}
            kind={role === "primary" ? role : "secondary"}
            sizeFactor={layout.sizeFactor}
            onClick={(event) => (button.action ? button.action() : close(role, event))}
          >
            {button.icon && <ZRIcon name={button.icon} />}
            {button.text}
          </ZRButtonComponent>
        </div>
      )
    );
  });

  return (
    <div id={id(layout.whole)} className={`zr-dialog-layout zr-${dialogType}-dialog`}>
      <div id={id(layout.header)} className="zr-dialog-header">
        {layout.icon && dialogStatus && (
          <div id={id(`${layout.header}-icon`)}>
            {isMessage && dialogStatus === "Waiting" ? (
              <div
                className="zr-spinner"
                role="progressbar"
                aria-label={serviceInjector.get(LanguageService).get("zrlib:dialog.waiting")}
              />
            ) : (
              <ZRIcon
                id={id(layout.icon + iconName)}
                className={`zr-${dialogType}-dialog-icon-${dialogStatus}`}
                name={iconName}
                size={1.5}
              />
            )}
          </div>
        )}
        <h2 id={id(`${layout.header}-text`)}>{titleText}</h2>
      </div>
      {isMessage && msgText && <p>{msgText}</p>}
      {isMessage && progressMessages.length > 0 && (
        <div id={id("-message")} role="status">
          {[...progressMessages.entries()].map(([position, line]) => (
            <div key={position}>{line}</div>
          ))}
        </div>
      )}
      {layout === windowLayout && (
        <div id={id("-modal-window-body")} className="zr-dialog-body">
          {properties.template}
        </div>
      )}
      {checkBox && (
        <label>
          <input
            type="checkbox"
            checked={checkboxChecked}
            onChange={(event) => setChecked(event.target.checked)}
          />{" "}
          {checkBox.text}
        </label>
      )}
      {!properties.hidePanelFooter && (
        <div id={id(layout.footer)} className="zr-dialog-buttons">
          {buttons}
        </div>
      )}
    </div>
  );
}

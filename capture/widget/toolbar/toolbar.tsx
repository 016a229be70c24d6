/*
 * Renders a row or column of command buttons, moves those that don't fit into a "more" menu, and
 * opens a panel for controls that need a value. Measured overflow decides which items are hidden
 * in the list and repeated in the menu; both copies share their state and go through the same
 * handler. A plain control sends its command at once, whereas one with a panel sends a command for
 * each value the panel reports. At most one panel is open, and the focus returns to the button
 * that stays visible.
 */
import {
  type ComponentType,
  createElement,
  type ReactNode,
  useCallback,
  useEffect,
  useRef,
  useState,
} from "react";
import { takeEscape } from "#base/layers";
import {
  type PageCommand,
  type PopoverSliderData,
  type PopoverSliderProps,
  ZRButtonComponent,
  ZRIcon,
} from "#capture/library";
import type { ToolbarCommand } from "../page/page-control-service.ts";
import { language, libraryText } from "../services.ts";
import { findInWidget, ZRPopoverComponent } from "./popover.tsx";
import { useOverflow } from "./toolbar-overflow.ts";

export interface ToolbarControl {
  /** The command, which also names the icon. */
  icon: PageCommand;
  /**
   * The accessible name, and the text wherever text is shown. The overflow menu shows it even with
   * `iconsOnly`.
   */
  name: string;
  title?: string;
  /**
   * Has no effect while the control's own panel is open.
   */
  disabled?: boolean;
  /** Only a toggle has it. */
  active?: boolean;
  /** The button shows as held down. */
  mouseDown?: boolean;
  /** The control opens this panel, whose values go out with its command. */
  extendedAction?: { component: ComponentType<PopoverSliderProps>; data: PopoverSliderData };
  /** Called when its panel has closed. */
  close?(): void;
}

export interface ToolbarProps {
  /**
   * Each `icon` must occur only once, since it serves as key, as part of the element ids and to
   * recognise the open control.
   */
  items: readonly ToolbarControl[];
  elemId: string;
  /** The toolbar's accessible name. */
  label: string;
  orient?: "horizontal" | "vertical";
  /** So many items at the start never move to the overflow menu. */
  minimumItems?: number;
  iconsOnly?: boolean;
  toolbarPlacement?: "Start" | "Center" | "End";
  onClick(command: ToolbarCommand): void;
}

export function ZRToolbar(props: ToolbarProps) {
  const {
    items,
    elemId,
    orient = "horizontal",
    minimumItems = 0,
    iconsOnly,
    toolbarPlacement = "Center",
    onClick,
  } = props;
  const isVertical = orient === "vertical";
  const primary = useRef<HTMLUListElement>(null);
  // Positions in `items`, not commands, so the list below must render the items in the same order.
  const overflow = useOverflow(primary, items.length, isVertical, minimumItems);
  const [isMenuOpen, setMenuOpen] = useState(false);
  const closeMenu = useCallback(() => setMenuOpen(false), []);
  // Derived, so that the menu vanishes by itself when a wider toolbar has room for everything.
  const showsMenu = isMenuOpen && overflow.length > 0;
  // `openerId` is the button that gets the focus back: the control's own, or "more" for a control
  // used from the menu. `hasSent` tells whether the panel has already sent a value.
  const [panel, setPanel] = useState<{ control: ToolbarControl; openerId: string; hasSent: boolean }>();
  const closePanel = useCallback(() => setPanel(undefined), []);
  const panelControl = panel?.control;
  // The cleanup runs when another control takes over, when the panel closes and when the toolbar
  // goes away, so `close` is called in each case. Sending a value copies the panel's state but
  // keeps the same control object, and so doesn't trigger it.
  useEffect(() => () => panelControl?.close?.(), [panelControl]);

  const moreId = `${elemId}-button-more`;
  const focus = (id: string) => findInWidget(primary.current, id)?.focus();
  const use = (control: ToolbarControl, openerId: string) => {
    // A second click on the control closes its panel. Icons are compared because the caller may
    // build new control objects for each render.
    const opens = control.extendedAction && panelControl?.icon !== control.icon;
    // Using a control without a panel also closes a panel that is open.
    setPanel(opens ? { control, openerId, hasSent: false } : undefined);
    if (!control.extendedAction) onClick({ name: control.icon });
  };
  // Used for the button in the bar and for its copy in the menu, so that the two can't differ.
  // `aria-expanded` has a value only for a control with a panel.
  const stateOf = ({ icon, name, disabled, active, mouseDown, extendedAction }: ToolbarControl) => {
    const isOpen = panelControl?.icon === icon;
    return {
      type: "toolbar",
      "aria-label": name,
      "aria-pressed": active,
      "aria-expanded": extendedAction && isOpen,
      active: active || isOpen,
      // It must be able to take the focus back from its panel, whose last value may still be running.
      disabled: disabled && !isOpen,
      mouseDown,
    } as const;
  };

  return createElement(
    "zr-toolbar",
    {
      role: "group",
      "aria-label": props.label,
      class: showsMenu ? "--jsfied zr-toolbar-show-secondary" : "--jsfied",
    },
    <ul
      ref={primary}
      className={`zr-toolbar-primary zr-toolbar-justification-${toolbarPlacement} ${isVertical ? "zr-toolbar-primary-vertical" : ""}`}
    >
      {items.map((control, position) => {
        const { icon, name, title = name } = control;
        const id = `${elemId}-button-${icon}`;
        return (
          <li key={icon} id={`${elemId}-li-${icon}`} className={hiddenIf(overflow.includes(position))}>
            <ZRButtonComponent
              {...stateOf(control)}
              id={id}
              title={title}
              iconsOnly={iconsOnly}
              onClick={() => use(control, id)}
            >
              <ZRIcon name={icon} size={0.85} id={`${elemId}-button-icon-${icon}`} />
              {!iconsOnly && <span>{name}</span>}
            </ZRButtonComponent>
          </li>
        );
      })}
      <OverflowMenu
        elemId={elemId}
        buttonId={moreId}
        iconsOnly={iconsOnly}
        isHidden={overflow.length === 0}
        isOpen={showsMenu}
        onToggle={() => {
          // The menu and a panel are never opened together. Toggling starts from what is shown,
          // not from `isMenuOpen`, which can still be true while nothing overflows.
          closePanel();
          setMenuOpen(!showsMenu);
        }}
        onClose={closeMenu}
      >
        {items
          .filter((_, position) => overflow.includes(position))
          .map((control) => (
            <li key={control.icon}>
              <ZRButtonComponent
                {...stateOf(control)}
                className="more"
                onClick={() => {
                  // The click goes on to the document and closes the menu, which removes this
                  // button. The focus has to move to "more" before that, or it would be lost.
                  focus(moreId);
                  use(control, moreId);
                }}
              >
                <ZRIcon name={control.icon} size={1} />
                <span>{control.name}</span>
              </ZRButtonComponent>
            </li>
          ))}
      </OverflowMenu>
    </ul>,
    panel?.control.extendedAction && (
      <ZRPopoverComponent
        key={panel.control.icon}
        elemId={`${elemId}-toolbar`}
        anchorId={overflow.length ? moreId : panel.openerId}
        openerId={panel.openerId}
        fixedPos={language.isRtl ? "BottomLeft" : "BottomRight"}
        closeOnEscapeClick
        closeOnBackdropClick
        onClosed={closePanel}
      >
        <panel.control.extendedAction.component
          elemId={elemId}
          data={panel.control.extendedAction.data}
          onChange={(value) => {
            // `new` is true for the first value since the panel opened and false for later ones:
            // three changes send true, false, false.
            onClick({ name: panel.control.icon, value, new: !panel.hasSent });
            setPanel({ ...panel, hasSent: true });
          }}
          onSubmit={() => {
            // The focused input disappears with the panel, so the focus moves first. On Escape the
            // popover does the same itself.
            focus(panel.openerId);
            closePanel();
          }}
        />
      </ZRPopoverComponent>
    ),
  );
}

/**
 * Hidden items stay in the list with a class, because `useOverflow` measures the list's children
 * and matches them to the items by position.
 */
const hiddenIf = (isHidden: boolean) => (isHidden ? "zr-toolbar-item-hidden" : "");

interface OverflowMenuProps {
  elemId: string;
  buttonId: string;
  iconsOnly: boolean | undefined;
  /** Everything fits into the toolbar. */
  isHidden: boolean;
  isOpen: boolean;
  onToggle(): void;
  onClose(): void;
  children: ReactNode;
}

/** The toolbar's last item: the button "more", and the menu that it opens. */
function OverflowMenu(props: OverflowMenuProps) {
  const { elemId, buttonId, iconsOnly, isHidden, isOpen, onToggle, onClose, children } = props;
  const label = libraryText("toolbar.button.more");

  useEffect(() => {
    if (!isOpen) return;
    // Any click that reaches the document closes the menu, including one on a menu item, so the
    // items needn't close it themselves.
    document.addEventListener("click", onClose);
    return () => document.removeEventListener("click", onClose);
  }, [isOpen, onClose]);

  return (
    <li
      id={`${elemId}-li-more`}
      className={`zr-toolbar-more ${hiddenIf(isHidden)}`}
      onKeyDownCapture={(event) => {
        // `isOpen` is tested first, so that a closed menu doesn't take an Escape meant for
        // something else. Afterwards the button gets the focus, as the item that had it is
        // removed.
        if (!isOpen || !takeEscape(event)) return;
        onClose();
        findInWidget(event.currentTarget, buttonId)?.focus();
      }}
    >
      <ZRButtonComponent
        type="toolbar"
        id={buttonId}
        title={label}
        aria-label={label}
        aria-expanded={isOpen}
        iconsOnly={iconsOnly}
        onClick={(event) => {
          // Otherwise the click that opens the menu could go on to the document and close it again
          // through the listener above.
          event.stopPropagation();
          onToggle();
        }}
      >
        <ZRIcon name="more" size={0.85} id={`${elemId}-button-icon-more`} />
        {!iconsOnly && <span>{label}</span>}
      </ZRButtonComponent>
      {isOpen && <ul className="zr-toolbar-secondary">{children}</ul>}
    </li>
  );
}

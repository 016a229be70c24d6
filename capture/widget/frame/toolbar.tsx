/*
 * Renders a row or column of command buttons, moves those that don't fit into a menu, and opens a
 * popover panel for controls that have one. A size observer measures the items, findOverflow picks
 * the positions to hide, and the same list of positions then decides what the menu contains. Both
 * copies of a button go through one handler, which either sends the command or opens the panel. A
 * panel sends its values through the same onClick as a plain button.
 */
import {
  type ComponentType,
  createElement,
  useCallback,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import {
  type PageCommand,
  type PopoverSliderData,
  type PopoverSliderProps,
  ZRButtonComponent,
  ZRIcon,
} from "#capture/library";
import { language, libraryText } from "../services.ts";
import type { ToolbarCommand } from "../viewer/page-control-service.ts";
import { findInWidget, ZRPopoverComponent } from "./popover.tsx";
import { findOverflow } from "./toolbar-overflow.ts";

/**
 * One item of the toolbar. Its icon must be unique among the items: it is the React key, part of
 * the element ids and the mark by which an open panel is recognized.
 */
export interface ToolbarControl {
  /** The command, which also names the icon. */
  icon: PageCommand;
  /**
   * The accessible name, and the tooltip too if there is no title.
   */
  name: string;
  title?: string;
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
  items: readonly ToolbarControl[];
  elemId: string;
  /** The toolbar's accessible name. */
  label: string;
  orient?: "horizontal" | "vertical";
  /** So many items at the start never move to the overflow menu. */
  minimumItems?: number;
  /**
   * Applies to the toolbar itself. Items in the overflow menu show their names anyway.
   */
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
  const primary = useRef<HTMLUListElement>(null);
  // Positions in items, not icons, so they are measured anew when the number of items changes.
  const [overflow, setOverflow] = useState<number[]>([]);
  const [isMenuOpen, setMenuOpen] = useState(false);
  // The open panel, at most one at a time. It keeps the control as it was on opening, the button
  // that gets the focus back, and whether a value has gone out yet.
  const [panel, setPanel] = useState<{ control: ToolbarControl; openerId: string; hasSent: boolean }>();
  const closePanel = useCallback(() => setPanel(undefined), []);
  const isVertical = orient === "vertical";
  // Derived, so the menu disappears when the toolbar grows and nothing overflows any more, even if
  // isMenuOpen is still true.
  const showsMenu = isMenuOpen && overflow.length > 0;

  // Hidden items keep their size, so they can be measured.
  const itemCount = items.length;
  useLayoutEffect(() => {
    const list = primary.current;
    if (!list) return;
    const _adapt = () => {
      // The list's children are the items followed by the entry with the overflow button. With 5
      // items there are 6 sizes: the first 5 are the items' and the last is the button's.
      const sizes = [...list.children].map(
        (item) => item.getBoundingClientRect()[isVertical ? "height" : "width"],
      );
      // For example, a desktop list 270 wide leaves 200 after the margin of 70. With a button of
      // 40, items of 50 and no minimum, three items reach 190 and a fourth would make 240. If
      // there are five items, positions 3 and 4 move to the menu; if there are just four, the
      // single one left over stays.
      const hidden = findOverflow({
        isVertical,
        isMobile: /Mobi|Android/.test(navigator.userAgent),
        available: isVertical ? innerHeight : list.clientWidth,
        itemSizes: sizes.slice(0, itemCount),
        moreButtonSize: sizes.at(-1) ?? 0,
        minimumItems,
      });
      // Each measurement makes a new array. Returning the earlier one when the positions are equal
      // lets React skip the render.
      setOverflow((before) => (before.join() === hidden.join() ? before : hidden));
    };
    const observer = new ResizeObserver(_adapt);
    // Observing also delivers a first measurement, so _adapt needs no call of its own.
    observer.observe(list);
    // A vertical toolbar is measured against the window's height, which can change without the
    // list changing its size.
    addEventListener("resize", _adapt);
    return () => {
      observer.disconnect();
      removeEventListener("resize", _adapt);
    };
  }, [itemCount, isVertical, minimumItems]);

  useEffect(() => {
    if (!showsMenu) return;
    const close = () => setMenuOpen(false);
    // Any click that reaches the document closes the menu, including one on a menu item.
    document.addEventListener("click", close);
    return () => document.removeEventListener("click", close);
  }, [showsMenu]);

  const panelControl = panel?.control;
  // The cleanup runs when the panel closes in whatever way, when another control's panel replaces
  // it, and when the toolbar unmounts. Sending a value keeps the same control object in the state,
  // so it doesn't count as closing.
  useEffect(() => () => panelControl?.close?.(), [panelControl]);

  const moreId = `${elemId}-button-more`;
  const focus = (id: string) => findInWidget(primary.current, id)?.focus();
  const use = (control: ToolbarControl, isInMenu: boolean) => {
    const openerId = isInMenu ? moreId : `${elemId}-button-${control.icon}`;
    // The menu item disappears with the menu, so the focus moves first to the button that stays.
    if (isInMenu) focus(moreId);
    // A second click on the same control closes its panel. A click on any other control closes the
    // open panel as well, and opens its own if it has one.
    const opens = control.extendedAction && panel?.control.icon !== control.icon;
    setPanel(opens ? { control, openerId, hasSent: false } : undefined);
    // A control with a panel sends nothing on the click itself; its command goes out with the
    // panel's values.
    if (!control.extendedAction) onClick({ name: control.icon });
  };
  // The hidden original of a menu item stays in the document, so the copy in the menu gets no id.
  // Otherwise ids would occur twice, and focus could land on the hidden button.
  const button = (control: ToolbarControl, isInMenu: boolean) => {
    const { icon, name, title = name, disabled, active, mouseDown, extendedAction } = control;
    const isOpen = panel?.control.icon === icon;
    return (
      <ZRButtonComponent
        type="toolbar"
        {...(isInMenu ? { className: "more" } : { id: `${elemId}-button-${icon}`, title, iconsOnly })}
        aria-label={name}
        aria-pressed={active}
        aria-expanded={extendedAction && isOpen}
        active={active || isOpen}
        // It must be able to take the focus back from its panel, whose last value may still be running.
        disabled={disabled && !isOpen}
        mouseDown={mouseDown}
        onClick={() => use(control, isInMenu)}
      >
        <ZRIcon
          name={icon}
          size={isInMenu ? 1 : 0.85}
          id={isInMenu ? undefined : `${elemId}-button-icon-${icon}`}
        />
        {(isInMenu || !iconsOnly) && <span>{name}</span>}
      </ZRButtonComponent>
    );
  };
  const hiddenIf = (isHidden: boolean) => (isHidden ? "zr-toolbar-item-hidden" : "");
  const moreButtonLabel = libraryText("toolbar.button.more");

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
      {items.map((control, position) => (
        <li
          key={control.icon}
          id={`${elemId}-li-${control.icon}`}
          className={hiddenIf(overflow.includes(position))}
        >
          {button(control, false)}
        </li>
      ))}
      <li
        id={`${elemId}-li-more`}
        className={`zr-toolbar-more ${hiddenIf(!overflow.length)}`}
        onKeyDownCapture={(event) => {
          // Handled in the capture phase and stopped, so that one Escape closes just the menu.
          // When no menu shows, the key passes on.
          if (event.key !== "Escape" || !showsMenu) return;
          event.stopPropagation();
          setMenuOpen(false);
          focus(moreId);
        }}
      >
        <ZRButtonComponent
          type="toolbar"
          id={moreId}
          title={moreButtonLabel}
          aria-label={moreButtonLabel}
          aria-expanded={showsMenu}
          iconsOnly={iconsOnly}
          onClick={(event) => {
            // Otherwise this click would go on to the document, where the listener that closes the
            // menu may already be attached by then.
            event.stopPropagation();
            closePanel();
            setMenuOpen(!showsMenu);
          }}
        >
          <ZRIcon name="more" size={0.85} id={`${elemId}-button-icon-more`} />
          {!iconsOnly && <span>{moreButtonLabel}</span>}
        </ZRButtonComponent>
        {showsMenu && (
          <ul className="zr-toolbar-secondary">
            {items
              .filter((_, position) => overflow.includes(position))
              .map((control) => (
                <li key={control.icon}>{button(control, true)}</li>
              ))}
          </ul>
        )}
      </li>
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
            // The first value after opening goes out as new and the later ones don't, so three
            // changes in one panel send true, false, false.
            onClick({ name: panel.control.icon, value, new: !panel.hasSent });
            setPanel({ ...panel, hasSent: true });
          }}
          onSubmit={() => {
            // The focus leaves the panel before the panel goes, because removing a focused element
            // would drop the focus.
            focus(panel.openerId);
            closePanel();
          }}
        />
      </ZRPopoverComponent>
    ),
  );
}

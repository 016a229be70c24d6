/*
 * Draws a menu from a list of items: buttons for the actions, rules for the separators and, if
 * `onActionClick` is given, an Apply and Cancel footer. It keeps no state of its own. A click
 * hands the item to its own `action`, and whether the menu then closes is up to the caller.
 */
import { useKeyMap, ZRButtonComponent, ZRIcon } from "#capture/library";

export interface MenuActionItem {
  label?: string;
  icon?: string;
  /**
   * Gets the item itself, so one function can serve several items. An item without it still takes
   * clicks, but they do nothing.
   */
  action?(item: MenuActionItem): void;
  disabled?: boolean;
  isSeparator?: boolean;
  /** Shown, but no keyboard stop. */
  isProfileMenu?: boolean;
}

export interface MenuActionListProps {
  elemId: string;
  label: string;
  items: readonly MenuActionItem[];
  /** Shows the footer. "Apply" calls it with true. */
  onActionClick?(apply?: true): void;
}

/** Takes the focus, and keeps it among its items. */
export function MenuActionList({ elemId, label, items, onActionClick }: MenuActionListProps) {
  const keyMap = useKeyMap({ keymap: "Modal" });
  return (
    <div ref={keyMap} className="zr-menu">
      <div role="menu" aria-label={label}>
        {items.map((item, index) => {
          // Separators count too: in a list of Copy, a separator and Paste, the id of Paste ends
          // in 2.
          const id = `${elemId}-menu-action-item-${index}`;
          if (item.isSeparator) return <hr key={id} id={id} />;
          return (
            <button
              key={id}
              id={id}
              type="button"
              role="menuitem"
              disabled={item.disabled}
              {...(item.disabled || item.isProfileMenu ? { tabIndex: -1 } : { "zr-keystop": "Arrow" })}
              onClick={() => item.action?.(item)}
            >
              {item.icon && <ZRIcon name={item.icon} />}
              {item.label}
            </button>
          );
        })}
      </div>
      {onActionClick && (
        <footer>
          <ZRButtonComponent
            id={`${elemId}-menu-footer-button-primary`}
            kind="primary"
            sizeFactor="micro"
            onClick={() => onActionClick(true)}
          >
            Apply
          </ZRButtonComponent>
          <ZRButtonComponent
            id={`${elemId}-menu-footer-button-secondary`}
            kind="secondary"
            sizeFactor="micro"
            onClick={() => onActionClick()}
          >
            Cancel
          </ZRButtonComponent>
        </footer>
      )}
    </div>
  );
}

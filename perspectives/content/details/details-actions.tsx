/*
 * Offers the actions for the object in the details panel, a few as buttons and the others in a
 * menu. The actions are first filtered for the object and then split by place and by the width of
 * the window, so each one appears in exactly one of the two. Both run through the same busy keys,
 * which block an action while it is under way.
 */
import { IconButton, ListItemIcon, Menu, MenuItem, Tooltip, useMediaQuery } from "@mui/material";
import { DotsThreeIcon } from "@phosphor-icons/react";
import { useState } from "react";
import type { ContentObject } from "#content/objects";
import type { ObjectAction } from "#perspectives/content/actions";
import { tokens } from "#shell/theme";
import { BusyButton, useBusyKeys } from "#shell/widgets";
import { objectActions } from "../object-actions.ts";
import { useDetailsPanel } from "./panel-store.ts";

/** What can be done with the shown object: the panel's own actions as buttons, all others under "More". */
export function DetailsActions({ object }: { object: ContentObject }) {
  const busy = useBusyKeys();
  // The clicked button is both the menu's anchor and its state: null means closed.
  const [menu, setMenu] = useState<HTMLElement | null>(null);
  const narrow = useMediaQuery(`(width < ${tokens.narrowBelow}px)`);
  const wide = useDetailsPanel((panel) => panel.wide);
  // An action without `show` is offered for every object. "editObject" is dropped here, before the
  // split, so in a wide panel it is missing from the menu too.
  const shown = objectActions
    .filter(({ show }) => show?.(object) ?? true)
    .filter(({ id }) => !wide || id !== "editObject");
  // With four actions placed in the details, a wide window shows three as buttons and a narrow one
  // two. The rest move to the menu, as `others` takes whatever has no button.
  const buttons = shown.filter(({ place }) => place === "details").slice(0, narrow ? 2 : 3);
  const others = shown.filter((action) => !buttons.includes(action));
  // The async wrapper turns a plain return value or a thrown error into a promise, so `during` is
  // handed the same kind of function for every action.
  const run = (action: ObjectAction) => busy.during(action.id, async () => action.run(object));
  return (
    <>
      {buttons.map((action, position) => {
        // Undefined means the action is available; a text disables it and becomes the tooltip. The
        // span around the button is needed because a disabled button fires no events that could
        // open the tooltip.
        const reason = action.off?.(object);
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: "Unlock" takes the place of "Lock", and the focus with it.
          <Tooltip key={position} title={reason ?? ""}>
            <span>
              <BusyButton
                busy={busy.has(action.id)}
                disabled={reason !== undefined}
                startIcon={<action.icon size={16} />}
                onClick={() => run(action)}
              >
                {action.label}
              </BusyButton>
            </span>
          </Tooltip>
        );
      })}
      {others.length > 0 && (
        <Tooltip title="More">
          <IconButton
            aria-label="More"
            aria-haspopup="menu"
            onClick={(event) => setMenu(event.currentTarget)}
          >
            <DotsThreeIcon />
          </IconButton>
        </Tooltip>
      )}
      <Menu anchorEl={menu} open={menu !== null} onClose={() => setMenu(null)}>
        {others.map((action) => (
          <MenuItem
            key={action.id}
            disabled={action.off?.(object) !== undefined || busy.has(action.id)}
            title={action.off?.(object)}
            onClick={() => {
              // The menu closes at once and doesn't wait for the action, which may take a while or
              // open a dialog.
              setMenu(null);
              run(action);
            }}
          >
            <ListItemIcon>
              <action.icon size={16} />
            </ListItemIcon>
            {action.label}
          </MenuItem>
        ))}
      </Menu>
    </>
  );
}

import { Box, ButtonBase, styled, Tooltip } from "@mui/material";
import { CloudIcon, GearSixIcon, type Icon, SidebarSimpleIcon } from "@phosphor-icons/react";
import type { ReactNode } from "react";
import { useAppContext } from "#shell/context";
import { openPerspective, useNavigation } from "#shell/perspective";
import { tokens } from "#shell/theme";
import { Logo } from "./logo.tsx";

const { width, radius } = tokens;

const Column = styled("nav")(({ theme }) => ({
  display: "flex",
  flexDirection: "column",
  width: width.rail,
  flex: "none",
  padding: "0 8px 8px",
  // It would add an empty page after a long list.
  "@media print": { display: "none" },
  "&[data-folded=true]": { width: width.railFolded, padding: "0 6px 8px" },
  "& .head": {
    display: "flex",
    alignItems: "center",
    height: tokens.height.tabs,
    padding: "0 6px",
    gap: 8,
    flex: "none",
  },
  "& .group": {
    ...theme.typography.overline,
    color: theme.vars.palette.faint,
    padding: "12px 8px 4px",
  },
  "&[data-folded=true] .group": {
    height: 1,
    margin: "8px 6px",
    padding: 0,
    background: theme.vars.palette.rim,
  },
  // Its sides have room for the focus ring, which would be cut off.
  "& .middle": { flex: 1, overflowY: "auto", overflowX: "hidden", margin: "0 -4px", padding: "0 4px" },
  // A scroll bar would cover half of each icon.
  "&[data-folded=true] .middle": { scrollbarWidth: "none" },
}));

const Entry = styled(ButtonBase)(({ theme }) => ({
  display: "flex",
  width: "100%",
  height: tokens.height.control,
  justifyContent: "flex-start",
  gap: 8,
  padding: "0 9px",
  borderRadius: radius.control,
  ...theme.typography.button,
  fontWeight: 400,
  color: theme.vars.palette.ink,
  "& svg": { color: theme.vars.palette.soft, flex: "none" },
  // The pointer stays on the button when its text folds away. Otherwise the tooltip would stay open.
  "& span": { overflow: "hidden", textOverflow: "ellipsis", whiteSpace: "nowrap", pointerEvents: "none" },
  "&:hover": { background: theme.vars.palette.hover },
  "&[aria-current=page]": { background: theme.vars.palette.surface, fontWeight: 500 },
  "&[aria-current=page] svg": { color: theme.vars.palette.here },
}));

const Tenant = styled(ButtonBase)(({ theme }) => ({
  display: "flex",
  width: "100%",
  justifyContent: "flex-start",
  textAlign: "left",
  gap: 10,
  minHeight: 36,
  padding: "4px 9px",
  borderRadius: radius.control,
  border: `1px solid ${theme.vars.palette.line}`,
  background: theme.vars.palette.surface,
  "& strong": { ...theme.typography.button, display: "block" },
  "& small": { ...theme.typography.overline, display: "block", color: theme.vars.palette.soft },
  "& div": {
    minWidth: 0,
    overflow: "hidden",
    textOverflow: "ellipsis",
    whiteSpace: "nowrap",
    pointerEvents: "none",
  },
}));

interface EntryProps {
  icon: ReactNode;
  label: string;
  folded: boolean;
  current?: boolean;
  onClick(): void;
}

function RailEntry({ icon, label, folded, current = false, onClick }: EntryProps) {
  return (
    <Tooltip title={folded ? label : ""} placement="right">
      <Entry aria-current={current ? "page" : undefined} aria-label={label} onClick={onClick}>
        {icon}
        {!folded && <span>{label}</span>}
      </Entry>
    </Tooltip>
  );
}

const initials = (name: string) =>
  name
    .split(/[\s.@]+/, 2)
    .map((word) => word.charAt(0).toUpperCase())
    .join("");

const Avatar = styled("i")(({ theme }) => ({
  display: "grid",
  placeItems: "center",
  width: 18,
  height: 18,
  flex: "none",
  borderRadius: "50%",
  font: `600 9px ${theme.typography.fontFamily}`,
  color: theme.vars.palette.onHere,
  background: theme.vars.palette.soft,
  // As a picture, not as text: the button's name is the user's name alone.
  "&::before": { content: "attr(data-initials)" },
}));

interface RailProps {
  folded: boolean;
  user: string;
  region: string;
  onFold(): void;
  onLogin(): void;
  /** Without it there is no App Config. */
  onConfig?(): void;
  onUser(): void;
}

/** The left edge: tenant and region, the perspectives by group, the configuration and the user. */
export function Rail({ folded, user, region, onFold, onLogin, onConfig, onUser }: RailProps) {
  const tenantId = useAppContext((appCtx) => appCtx.tenantId);
  const config = useAppContext((appCtx) => appCtx.config);
  const hasOrganization = useAppContext((appCtx) => appCtx.organizationId !== "");
  const { perspectives, current: perspective, openPanel } = useNavigation();
  const inConfig = openPanel?.id === "appConfig";
  const current = inConfig ? null : perspective;
  const order = Object.keys(config);
  const ordered = perspectives.toSorted((one, other) => order.indexOf(one.id) - order.indexOf(other.id));
  const enabled = ordered.filter(({ id }) => config[id].enabled && (id !== "admin" || hasOrganization));
  const groups = [...new Set(ordered.map(({ group }) => group))].map((group) => ({
    group,
    members: enabled.filter((perspective) => perspective.group === group),
  }));
  const entryIcon = (PerspectiveIcon: Icon, open: boolean) => (
    <PerspectiveIcon size={18} weight={open ? "fill" : "regular"} />
  );
  return (
    <Column data-folded={folded} data-region="rail" aria-label="Perspectives">
      <div className="head">
        <Logo name={!folded} />
        {!folded && (
          <Tooltip title="Collapse the sidebar">
            <ButtonBase aria-label="Collapse the sidebar" onClick={onFold} sx={{ ml: "auto", p: 0.5 }}>
              <SidebarSimpleIcon size={16} />
            </ButtonBase>
          </Tooltip>
        )}
      </div>
      <Tooltip title={folded ? `${tenantId}, ${region}` : "Login settings"} placement="right">
        <Tenant onClick={onLogin} aria-label={`${tenantId} ${region}: Login settings`}>
          <CloudIcon size={18} style={{ flex: "none" }} />
          {!folded && (
            <div>
              <strong>{tenantId}</strong> <small>{region}</small>
            </div>
          )}
        </Tenant>
      </Tooltip>
      <div className="middle">
        {groups.map(
          ({ group, members }) =>
            members.length > 0 && (
              <Box key={group} component="section" role="group" aria-label={group}>
                <div className="group">{!folded && group}</div>
                {members.map(({ id, title, icon }) => (
                  <RailEntry
                    key={id}
                    icon={entryIcon(icon, id === current)}
                    label={title}
                    folded={folded}
                    current={id === current}
                    onClick={() => openPerspective(id)}
                  />
                ))}
              </Box>
            ),
        )}
      </div>
      {folded && (
        <RailEntry
          icon={<SidebarSimpleIcon size={18} />}
          label="Expand the sidebar"
          folded
          onClick={onFold}
        />
      )}
      {onConfig && (
        <RailEntry
          icon={entryIcon(GearSixIcon, inConfig)}
          label="App Config"
          folded={folded}
          current={inConfig}
          onClick={() => inConfig || onConfig()}
        />
      )}
      <RailEntry
        icon={<Avatar data-initials={initials(user)} />}
        label={user}
        folded={folded}
        onClick={onUser}
      />
    </Column>
  );
}

import { LockSimpleIcon } from "@phosphor-icons/react";
import { type ComponentType, Suspense } from "react";
import { isLockedByOther, objectIcon, principalName } from "#content/objects";
import { DetailsPanel, onDemand, Tag } from "#shell/widgets";
import { detailsTabs } from "../details-tabs.ts";
import { DetailsActions } from "./details-actions.tsx";
import type { DetailsTabProps } from "./details-tab.ts";
import { openDetailsTab, useDetailsPanel } from "./panel-store.ts";

const contents = new Map<string, ComponentType<DetailsTabProps>>(
  detailsTabs.map(({ id, load }) => [id, onDemand(load)]),
);

interface ObjectDetailsProps extends Pick<DetailsTabProps, "object" | "succeed"> {
  onClose(): void;
}

/** The panel beside a list that shows an object under tabs. */
export function ObjectDetails({ object, succeed, onClose }: ObjectDetailsProps) {
  const { tab, wide } = useDetailsPanel();
  const tabs = detailsTabs.filter(({ show }) => show?.(object) ?? true);
  const { lock_owner } = object;
  const draw = (id: string) => {
    const Content = contents.get(id);
    return (
      <Suspense>
        {Content && <Content key={object.id} object={object} wide={wide} succeed={succeed} />}
      </Suspense>
    );
  };
  return (
    <DetailsPanel
      icon={objectIcon(object)}
      title={object.name}
      tag={
        wide &&
        lock_owner && (
          <Tag tone="warn">
            <LockSimpleIcon size={14} />
            Locked by {isLockedByOther(object) ? principalName(lock_owner) : "you"}
          </Tag>
        )
      }
      actions={<DetailsActions object={object} />}
      wide={wide}
      tabs={tabs.map(({ id, label }) => ({ label, bare: wide, content: draw(id) }))}
      open={Math.max(
        tabs.findIndex(({ id }) => id === tab),
        0,
      )}
      onOpen={(index) => openDetailsTab(tabs[index]?.id ?? "")}
      onClose={onClose}
    />
  );
}

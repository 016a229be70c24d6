import { useEffect } from "react";
import { type PerspectiveProps, type Screens, setUrlLoaded, TabScreen } from "#shell/perspective";

const screens: Screens = {
  communications_list: () => import("./resource-list.tsx"),
  communications_editor: () => import("./editor-screen.tsx"),
};

/** The design resources of the communications service: approving, editing and generating them. */
export default function CommunicationsPerspective({ value }: PerspectiveProps) {
  useEffect(() => {
    console.log("Communications perspective loaded");
    setUrlLoaded();
  }, []);
  return <TabScreen perspective="communications" screens={screens} value={value} />;
}

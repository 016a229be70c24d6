import { useEffect } from "react";
import { type PerspectiveProps, type Screens, setUrlLoaded, TabScreen } from "#shell/perspective";

const screens: Screens = {
  capture_validation: () => import("./validation/capture-validation.tsx"),
  capture_tasks: () => import("./tasks/capture-process-tasks.tsx"),
  capture_processing: () => import("./processing/image-processing-scenario.tsx"),
};

/** Reads scanned documents. No link leads here. */
export default function CapturePerspective({ value }: PerspectiveProps) {
  useEffect(setUrlLoaded, []);
  return <TabScreen perspective="capture" screens={screens} value={value} />;
}

/*
 * Draws the diagram of an instance from a result that is either a picture or the reason why there
 * is none. `InstanceDiagram` only displays what it is given, while `LoadedDiagram` fetches the
 * result first and then hands it over. A picture fits its area until it is clicked, which switches
 * to its full size and back.
 */
import { ButtonBase, LinearProgress, styled, Typography } from "@mui/material";
import { useState } from "react";
import { success } from "#base/result";
import { type Diagram, readDiagram, type ServiceFamily } from "#perspectives/process/services";
import { notify } from "#shell/context";
import { useLoad, usePicture } from "#shell/widgets";

/**
 * The progress bar is positioned absolutely, so it doesn't shift the picture when it comes and
 * goes. Auto margins center the picture, yet let one that is larger than its area be scrolled from
 * its very edge. The size hangs on `aria-pressed`: "false" limits button and image to the area,
 * "true" lifts these limits.
 */
const Canvas = styled("div")(({ theme }) => ({
  position: "relative",
  display: "flex",
  flex: 1,
  minWidth: 0,
  background: theme.vars.palette.surface,
  "& .moving": { position: "absolute", top: 0, left: 0, right: 0, height: 2 },
  "& .picture": { display: "flex", flex: 1, minWidth: 0, padding: 16, overflow: "auto" },
  "& .picture > *": { margin: "auto" },
  "& button": { cursor: "zoom-in" },
  "& button[aria-pressed=true]": { cursor: "zoom-out" },
  "& button[aria-pressed=false]": { height: "100%" },
  "& button[aria-pressed=false], & button[aria-pressed=false] img": { maxWidth: "100%", maxHeight: "100%" },
  // A picture isn't divided between pages, so it has to fit below the headings of the first.
  "@media print": {
    "*:has(&)": { height: "auto !important", overflow: "clip visible !important" },
    "& button img": { maxHeight: "calc(100vh - 220px) !important" },
  },
}));

interface InstanceDiagramProps {
  /**
   * Null until there is a result; then nothing but the progress bar can show.
   */
  diagram: Diagram | null;
  isLoading: boolean;
}

/** The service's diagram of the instance, or why there is none. */
export const InstanceDiagram = ({ diagram, isLoading }: InstanceDiagramProps) => (
  <Canvas aria-busy={isLoading}>
    {isLoading && <LinearProgress className="moving" aria-label="Loading the instance" />}
    {diagram && (
      <div className="picture">
        {diagram.ok ? <Picture picture={diagram.data} /> : <DiagramError problem={diagram.reason} />}
      </div>
    )}
  </Canvas>
);

const DiagramError = ({ problem }: { problem: string }) => (
  <div role="alert" style={{ textAlign: "center" }}>
    <Typography variant="h2" sx={{ color: "failed" }}>
      ERROR
    </Typography>
    <Typography sx={{ color: "soft" }}>{problem}</Typography>
  </div>
);

function Picture({ picture }: { picture: Blob }) {
  const [isLarge, setLarge] = useState(false);
  // Keeps the blob that failed instead of a flag, so another picture gets its own try without any
  // reset.
  const [broken, setBroken] = useState<Blob | null>(null);
  const show = usePicture(picture);
  const fail = () => {
    setBroken(picture);
    notify("error", "File reading error: The service has sent something else than a picture.");
  };
  // Compares by identity: null at first, which equals no blob. This return has to stay below the
  // hooks, which must run on every render.
  if (broken === picture) return <DiagramError problem="The service's answer isn't an image." />;
  return (
    <ButtonBase aria-label="Show larger" aria-pressed={isLarge} onClick={() => setLarge(!isLarge)}>
      <img ref={show} alt="Diagram of the instance" onError={fail} />
    </ButtonBase>
  );
}

interface LoadedDiagramProps {
  family: ServiceFamily;
  instanceId: string;
  /** Asks the history, which also has the diagrams of ended instances. */
  isHistoric?: boolean;
}

/** Loads the diagram of an instance and shows it. */
export function LoadedDiagram({ family, instanceId, isHistoric = false }: LoadedDiagramProps) {
  // A refused diagram is wrapped as a success too, so it arrives as data and its reason is shown
  // in place of the picture.
  const { data } = useLoad(instanceId, async () =>
    success(await readDiagram(family, instanceId, isHistoric)),
  );
  return <InstanceDiagram diagram={data ?? null} isLoading={!data} />;
}

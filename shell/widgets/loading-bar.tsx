import { styled } from "@mui/material";
import { type ReactNode, useEffect, useState } from "react";
import { tokens } from "#shell/theme";

/** Draws what tells of a load only once it takes longer than a moment, so that short loads don't flicker. */
export function WhenSlow({ children }: { children: ReactNode }) {
  const [isSlow, setSlow] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setSlow(true), tokens.motion.showLoadingAfter);
    return () => clearTimeout(timer);
  }, []);
  return isSlow && children;
}

const Bar = styled("div")(({ theme }) => ({
  position: "sticky",
  top: 0,
  width: "100%",
  height: 0,
  zIndex: 3,
  "&::before": {
    content: '""',
    position: "absolute",
    top: 0,
    width: "25%",
    height: 2,
    background: theme.vars.palette.here,
    animation: "loading-bar 1.4s ease-in-out infinite alternate",
  },
  "@keyframes loading-bar": { from: { left: 0 }, to: { left: "75%" } },
}));

/** At the top of a part of the screen that loads. */
export const LoadingBar = ({ name }: { name: string }) => (
  <WhenSlow>
    <Bar className="moving" role="progressbar" aria-label={`Loading ${name}`} />
  </WhenSlow>
);

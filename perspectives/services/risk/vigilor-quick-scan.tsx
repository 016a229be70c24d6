import { Alert } from "@mui/material";
import { useEffect, useState } from "react";
import { readRecord } from "#base/json";
import { scanForRisks } from "#perspectives/services/clients/risk";
import { BusyButton, useBusyKeys } from "#shell/widgets";
import { AnalysisPanel, type AnalysisPanelProps, useAnalysis } from "./analysis-panel.tsx";
import { isHeading, readFindings } from "./findings.ts";
import { addressOf, checkAddresses } from "./reachability.ts";
import { RiskReport } from "./risk-report-line.tsx";

/** Scans a document for personal and sensitive information as soon as it opens. */
export default function VigilorQuickScan(props: AnalysisPanelProps) {
  const { object } = props;
  const analysis = useAnalysis(object);
  const busy = useBusyKeys();
  const [lines, setLines] = useState<string[]>();
  const addressCount = lines?.filter(addressOf).length ?? 0;

  const scan = () =>
    busy.during("scan", () =>
      analysis.analyze(
        (content, options) => scanForRisks(content, object.name, { ...options, fullTmeResult: true }),
        (answer) => {
          const findings = readFindings(readRecord(answer));
          if (findings) setLines(findings);
          else analysis.setProblem("The service's answer has no results.");
        },
      ),
    );

  const check = () =>
    busy.during("check", () =>
      analysis.run((signal) => {
        let done = 0;
        const report = () =>
          analysis.setProgress({ caption: "Checking the addresses", value: (100 * done++) / addressCount });
        report();
        return checkAddresses(lines ?? [], signal, (checked) => {
          setLines(checked);
          report();
        });
      }),
    );

  // biome-ignore lint/correctness/useExhaustiveDependencies: only the first scan starts by itself.
  useEffect(() => void scan(), []);

  return (
    <AnalysisPanel
      {...props}
      title="Risk analysis"
      analysis={analysis}
      buttons={
        <>
          <BusyButton busy={busy.has("scan")} onClick={scan}>
            Scan again
          </BusyButton>
          {addressCount > 0 && (
            <>
              <BusyButton busy={busy.has("check")} disabled={busy.has("scan")} onClick={check}>
                Check addresses
              </BusyButton>
              <p className="hint">Calls the web addresses listed below from this computer.</p>
            </>
          )}
        </>
      }
    >
      {lines?.every(isHeading) ? (
        <Alert severity="success">The scan has no findings.</Alert>
      ) : (
        lines && (
          <>
            <p className="hint">
              PSI: kinds of sensitive information, with their weight. PII: personal information.
            </p>
            <RiskReport name="Findings" lines={lines} />
          </>
        )
      )}
    </AnalysisPanel>
  );
}

/*
 * Holds at most one correction at a time, begun when an entry is clicked. The clicked row is
 * looked up at once, and its answer lands in `resolved` under the row's id. Asking for more
 * switches to batch mode and resolves the remaining rows too. Settling a row writes the field and
 * either carries on with the rows that are left or ends the correction. The panel's props exist
 * only while a correction is open.
 */
import { useEffect, useState } from 'react';
import type { RecipientList } from '../useRecipientList.ts';
import type { BulkRecipientResolutionPanelProps } from './BulkRecipientResolutionPanel.tsx';
import {
  type CorrectionSource,
  createCorrectionSource,
  type QueryProfiles,
  type ResolvedRow,
  type Row,
  resolveBatch,
  resolveRow,
  settleRow,
} from './rows.ts';

interface Correction {
  source: CorrectionSource;
  mode: 'single' | 'batch';
  clickedRow: Row;
  clickedQuery: Promise<ResolvedRow>;
  resolved: ReadonlyMap<string, ResolvedRow>;
  abort: AbortController;
}

/** The state of the panel in which the user corrects entries that are not email addresses. */
export function useBulkRecipientResolution(list: RecipientList, queryProfiles: QueryProfiles) {
  const [correction, setCorrection] = useState<Correction>();
  const abort = correction?.abort;
  // Every update copies the same controller along, so this fires only when the correction is
  // closed or replaced, or on unmount, and not when a row is settled.
  useEffect(() => () => abort?.abort(), [abort]);

  async function resolveAndShow(sourceId: string, row: Row) {
    const result = await resolveRow(row, queryProfiles);
    // An answer that arrives after its correction was closed or replaced is dropped here.
    setCorrection((last) =>
      last?.source.id === sourceId
        ? { ...last, resolved: new Map(last.resolved).set(row.id, result) }
        : last,
    );
    return result;
  }

  function openCorrection(address: string) {
    const source = createCorrectionSource(list.valueRef.current);
    const clickedRow = source.rows.find(({ raw }) => raw === address);
    if (!clickedRow) return;
    const others = source.rows.filter((row) => row !== clickedRow);
    setCorrection({
      source: { ...source, rows: [clickedRow, ...others] },
      mode: 'single',
      clickedRow,
      clickedQuery: resolveAndShow(source.id, clickedRow),
      resolved: new Map(),
      abort: new AbortController(),
    });
  }

  if (!correction) return { openCorrection };
  const { source, mode, clickedRow, clickedQuery, resolved } = correction;

  // The clicked row hands over the promise it already has, so it isn't queried a second time.
  const startResolution = () =>
    resolveBatch(
      source,
      (row) => (row.id === clickedRow.id ? clickedQuery : resolveAndShow(source.id, row)),
      correction.abort.signal,
    );

  const panelProps: BulkRecipientResolutionPanelProps = {
    rows: mode === 'single' ? [clickedRow] : source.rows,
    resolved,
    otherCount: mode === 'single' ? source.rows.length - 1 : 0,
    queryProfiles,
    onClose: () => setCorrection(undefined),
    onMore() {
      setCorrection((last) => last && { ...last, mode: 'batch' });
      void startResolution();
    },
    onResolve(rowId, recipient) {
      const next = settleRow(source, list.valueRef.current, rowId, recipient);
      if (next) list.write(next.value);
      // In single mode one settled row ends the correction, even if others remain. It also ends
      // when `settleRow` returns nothing, and then the field isn't written.
      const continues = next && mode === 'batch' && next.rows.length > 0;
      setCorrection((last) => (last && continues ? { ...last, source: next } : undefined));
    },
  };
  return { openCorrection, panelProps, panelKey: source.id };
}

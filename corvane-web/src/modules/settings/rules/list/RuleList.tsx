/*
 * Shows the rules as a table with a toolbar for adding, running and deleting them, while the
 * caller loads the rows and carries out the changes through callbacks. Ticks are kept here by id
 * and cut down to the rows that exist on each render, and this selection feeds the run and delete
 * buttons. A row's hover and keyboard focus are tracked too, because they decide whether its
 * status cell offers the arrows. Running and deleting untick their rules only after they
 * succeeded, so a failed attempt can be repeated with the same selection.
 */
import { CorVaneButton, useRunningFn } from 'corvane-component';
import type { BasicError } from 'corvane-err-utils';
import type { RuleMoveDirection } from 'corvane-request-routes';
import { type ReactNode, useState } from 'react';
import { styled } from 'styled-components';
import type { CommandResult } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  SettingsDescription,
  SettingsEmpty,
  SettingsHint,
  SettingsLoadError,
  SettingsRowActions,
  SettingsTable,
  type SettingsTableColumn,
  SettingsToolbar,
} from '../../frame/index.ts';
import { useConfirmRemoveRules } from '../confirmations.ts';
import { useRunRulesOnFolders } from '../ruleRequestHooks.tsx';
import { RuleStatusCell } from './RuleStatusCell.tsx';

const Tips = styled(SettingsHint).attrs({ as: 'ol' })`
  margin: 16px 0 0;
  padding-inline-start: 16px;
`;

const tips = ['order', 'newMail', 'forward'] as const;

/**
 * The least that the table needs of a rule; callers' rows may hold more, and the callbacks get the
 * whole row back.
 */
type RuleRow = { id: string; name: string; enabled: boolean };

interface RuleListProps<Row> {
  /** In processing order. */
  rows: readonly Row[];
  /**
   * Also disables the button for a new rule until the rows are there.
   */
  isLoading: boolean;
  /**
   * Replaces the whole list if there are no rows, and is otherwise passed to the table along with
   * them.
   */
  error?: BasicError;
  reload: () => unknown;
  /** Shown between the name and the buttons. */
  extraColumns?: SettingsTableColumn<Row>[];
  onAdd: () => unknown;
  onEdit: (row: Row) => unknown;
  /**
   * Without it, rows have no detail button and the column of actions is narrower.
   */
  onDetail?: (row: Row) => unknown;
  /**
   * Its `isSuccess` decides whether the removed rules lose their ticks.
   */
  onRemove: (ids: string[]) => Promise<CommandResult>;
  /**
   * The promise goes on to the switch of the row, as its `onSave`.
   */
  onSwitch: (row: Row, enabled: boolean) => Promise<unknown>;
  onMove: (row: Row, direction: RuleMoveDirection) => unknown;
}

/** The toolbar and table of the rules page, for both generations of rules. */
export function RuleList<Row extends RuleRow>(props: RuleListProps<Row>) {
  const { rows, isLoading, error, extraColumns = [], onDetail } = props;
  const { t } = useTranslation();
  const confirmRemove = useConfirmRemoveRules();
  const { run, ctxHolder } = useRunRulesOnFolders();
  // May still hold ids whose rows are gone; read `selectedIds` instead, which leaves them out.
  const [tickedIds, setTickedIds] = useState<string[]>([]);
  const [hoveredId, setHoveredId] = useState<string>();
  const [focusedId, setFocusedId] = useState<string>();
  // Follows the order of the rows, not that of the ticking: with rows a, b, c and ticks c, a, it
  // is a, c.
  const selectedIds = rows.map(({ id }) => id).filter((id) => tickedIds.includes(id));
  const hasNoSelection = selectedIds.length === 0;
  // Gives a rule without a name something to be called in the confirmation, the checkbox and the
  // switch; the name column itself stays empty.
  const labelOf = ({ name }: Row) => name || t('misctext.unknown');

  // Unticks just the rules that were run, from the latest ticks, so that a box ticked in the
  // meantime stays ticked. If `run` gives a falsy result, nothing is unticked.
  const [isRunning, runSelected] = useRunningFn(async () => {
    if (!(await run(selectedIds))) return;
    setTickedIds((ticked) => ticked.filter((id) => !selectedIds.includes(id)));
  });

  // Serves both the button of one row and the one for the selection. A canceled confirmation or a
  // failed removal returns early and leaves the ticks alone. Deleting one row takes only its own
  // id out of the selection.
  async function remove(ids: string[]) {
    const names = rows.filter(({ id }) => ids.includes(id)).map(labelOf);
    if ((await confirmRemove(names)).canceled) return;
    if (!(await props.onRemove(ids)).isSuccess) return;
    setTickedIds((ticked) => ticked.filter((id) => !ids.includes(id)));
  }

  // A new rule would be placed among rules that nobody has seen.
  if (error && rows.length === 0) return <SettingsLoadError error={error} reload={props.reload} />;

  const renderButton = (label: ReactNode, onClick: () => unknown, danger = false) => (
    <CorVaneButton type="link" danger={danger} onClick={onClick}>
      {label}
    </CorVaneButton>
  );
  const columns: SettingsTableColumn<Row>[] = [
    {
      key: 'name',
      title: t('setting.mailSetting.mailFilterRule.name'),
      ellipsis: true,
      render: ({ name }) => name,
    },
    ...extraColumns,
    {
      key: 'operation',
      title: t('misctext.actions'),
      width: onDetail ? 240 : 180,
      hasActions: true,
      // The detail button exists only if the caller handles it.
      render: (row) => (
        <SettingsRowActions style={{ justifyContent: 'start', marginInlineStart: -8 }}>
          {onDetail && renderButton(t('misctext.detail'), () => onDetail(row))}
          {renderButton(t('misctext.edit'), () => props.onEdit(row))}
          {renderButton(t('misctext.delete'), () => remove([row.id]), true)}
        </SettingsRowActions>
      ),
    },
    {
      key: 'status',
      title: t('setting.mailSetting.mailFilterRule.status'),
      width: 104,
      // `index` and `count` refer to all rows, as the cell derives from them which moves are
      // possible.
      render: (row, index) => (
        <RuleStatusCell
          name={labelOf(row)}
          enabled={row.enabled}
          index={index}
          count={rows.length}
          showsMoves={row.id === hoveredId || row.id === focusedId}
          onSwitch={(enabled) => props.onSwitch(row, enabled)}
          onMove={(direction) => props.onMove(row, direction)}
        />
      ),
    },
  ];

  return (
    <>
      <SettingsDescription>{t('setting.rules.description')}</SettingsDescription>
      <SettingsToolbar>
        <CorVaneButton type="primary" disabled={isLoading} onClick={() => props.onAdd()}>
          {t('settings.copy.mail.mail044007')}
        </CorVaneButton>
        <CorVaneButton disabled={hasNoSelection} loading={isRunning} onClick={runSelected}>
          {t('setting.rules.run')}
        </CorVaneButton>
        <CorVaneButton disabled={hasNoSelection} onClick={() => remove(selectedIds)}>
          {t('setting.rules.deleteSelected')}
        </CorVaneButton>
      </SettingsToolbar>
      <SettingsTable
        aria-label={t('setting.mailSetting.mailFilterRule')}
        rowKey={({ id }) => id}
        dataSource={rows}
        columns={columns}
        loading={isLoading}
        error={error}
        reload={props.reload}
        rowSelection={{
          selectedRowKeys: selectedIds,
          onChange: setTickedIds,
          getCheckboxLabel: labelOf,
        }}
        onRow={({ id }) => ({
          // Hover and focus are held apart, so that moving the mouse away does not hide the arrows
          // from someone who is using them by keyboard.
          onMouseEnter: () => setHoveredId(id),
          onMouseLeave: () => setHoveredId(undefined),
          // React's focus events bubble, so this hears of any control in the row. Focus by mouse
          // click usually doesn't match `:focus-visible` on a button, and then clears the id
          // instead of setting it.
          onFocus: ({ target }) => setFocusedId(target.matches(':focus-visible') ? id : undefined),
          // Focus that moves between two controls of the row keeps the arrows; otherwise they
          // would vanish before Tab could reach them. If focus goes nowhere, `relatedTarget` is
          // null, `contains` gives false and the id is cleared.
          onBlur: ({ currentTarget, relatedTarget }) =>
            currentTarget.contains(relatedTarget) || setFocusedId(undefined),
        })}
        emptyContent={
          <SettingsEmpty title={t('setting.rules.empty')} hint={t('setting.rules.empty.hint')} />
        }
      />
      <Tips>
        {tips.map((tip) => (
          <li key={tip}>{t(`setting.rules.tip.${tip}`)}</li>
        ))}
      </Tips>
      {ctxHolder}
    </>
  );
}

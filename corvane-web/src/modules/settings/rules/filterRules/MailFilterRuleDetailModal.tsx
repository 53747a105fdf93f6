/*
 * Shows a filter rule read-only in a dialog, its conditions first and then its actions, as pairs
 * of label and content. The hook at the end turns the dialog into a call: the page renders the
 * returned holder, and `showModal` receives the rule's two parts. Conditions are read straight
 * from their stored shape, while most actions pass through the conversion that also fills the
 * editor's form. Closing the dialog merely finishes the call, and nothing here changes the rule.
 */
import { useComponentToImperativeAPI } from 'corvane-component';
import type { MailFilterActions, MailFilterConditions, MailFilterRule } from 'corvane-core-sdk';
import { MailNavType } from 'corvane-interface';
import type { Person } from 'corvane-spec';
import { Fragment, type ReactNode } from 'react';
import { styled } from 'styled-components';
import { CorVaneModal } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { listSeparator } from '#web/utils/strings.ts';
import { SettingsBlockTitleV2, SettingsTag } from '../../frame/index.ts';
import { NavName } from '../inputs/actionInputs.tsx';
import { toKB } from '../ruleValues.ts';
import {
  conditionOperationI18nKeyMap,
  convertMailFilterActionsToFormActions,
  splitKeywords,
} from './formValues.ts';

const keys = 'setting.mailSetting.mailFilterRule';

type RuleDetail = Pick<MailFilterRule, 'conditions' | 'actions'>;

/**
 * `pre-wrap` keeps the line breaks of a reply text, and `overflow-wrap` lets a long address or
 * keyword without spaces break inside the column.
 */
const Line = styled.div`
  display: grid;
  grid-template-columns: 200px minmax(0, 1fr);
  gap: 16px;
  padding: 4px 0;
  overflow-wrap: anywhere;
  white-space: pre-wrap;

  > :first-child {
    color: ${({ theme }) => theme.colorTextSecondary};
  }
`;

function FilterRuleInfoLine({ label, content }: { label: ReactNode; content: ReactNode }) {
  return (
    <Line>
      <div>{label}</div>
      <div>{content}</div>
    </Line>
  );
}

/**
 * An empty name counts as a missing one, so the address then stands alone without angle brackets.
 */
const describeMailbox = ({ name, email }: Person) => (name ? `${name} <${email}>` : email);

/**
 * The operation decides which field is read: departments, mailboxes or keywords. The operator
 * itself is already in the line's label, so only the values and their tags appear here.
 */
function TestedValues({ condition }: { condition: NonNullable<MailFilterConditions['from']> }) {
  const { t } = useTranslation();
  switch (condition.operation) {
    case 'include_department':
      return condition.departmentList.map(({ name }) => name).join(listSeparator());
    case 'equal':
    case 'nequal':
      // `mailBoxes` may be absent; the join is then skipped and just the tag can show.
      return (
        <>
          {condition.mailBoxes?.map(describeMailbox).join(listSeparator())}
          {condition.mainAccountSensitive && (
            <SettingsTag>{t(`${keys}.mainAccountSensitive`)}</SettingsTag>
          )}
        </>
      );
    // `include` and `exclude` end up here. A stored keyword is one string, so `Gale;ice` is split
    // into two words and joined again with the separator of the user's language.
    default:
      return (
        <>
          {splitKeywords(condition.keyword).join(listSeparator())}
          {condition.caseSensitive && <SettingsTag>{t(`${keys}.caseSensitive`)}</SettingsTag>}
        </>
      );
  }
}

function ConditionsDetail({ conditions }: { conditions: MailFilterConditions }) {
  const { t } = useTranslation();
  // `withAttachments` has three states: true and false are both conditions and get a line, and
  // undefined means that the rule ignores attachments.
  const { size, withAttachments } = conditions;
  // Without this return the heading would stand above an empty list. Comparing with undefined
  // keeps a `withAttachments` of false from passing as no condition.
  if (Object.values(conditions).every((condition) => condition === undefined)) return null;
  // The bounds that are still defined after conversion pick the wording: just a maximum gives
  // `atMost`, just a minimum `atLeast`, both `between`. A range of 1500 to 9000 reads as 2 KB to 9
  // KB.
  const [min, max] = [toKB(size?.min), toKB(size?.max)];
  const sizeKind = min === undefined ? 'atMost' : max === undefined ? 'atLeast' : 'between';
  return (
    <>
      <SettingsBlockTitleV2>{t('setting.rules.conditions')}</SettingsBlockTitleV2>
      {(['from', 'to', 'subject'] as const).map((field) => {
        const condition = conditions[field];
        return (
          condition && (
            <FilterRuleInfoLine
              key={field}
              label={t('setting.rules.fieldAndOperator', {
                field: t(`setting.rules.filterField.${field}`),
                operator: t(conditionOperationI18nKeyMap[condition.operation]),
              })}
              content={<TestedValues condition={condition} />}
            />
          )
        );
      })}
      {size && (
        <FilterRuleInfoLine
          label={t(`${keys}.mailSize`)}
          content={t(`setting.rules.size.${sizeKind}`, { min, max })}
        />
      )}
      {withAttachments !== undefined && (
        <FilterRuleInfoLine
          label={t('misctext.attachment')}
          content={t(`settings.copy.mail.${withAttachments ? 'mail044104' : 'mail044106'}`)}
        />
      )}
    </>
  );
}

function ActionsDetail({ actions }: { actions: MailFilterActions }) {
  const { t } = useTranslation();
  // The conversion separates the important and follow-up marks from the user's own tags. Forward
  // targets are taken from `actions` instead, because converted items get a new random key at each
  // conversion, and this one runs on each render.
  const form = convertMailFilterActionsToFormActions(actions);
  const { targetFolderToSave: folderId, autoForwardTargets = [] } = actions;
  const yes = t('setting.rules.yes');
  // Each name is an element, so the tags can't be joined as strings; every tag but the first
  // brings its own comma.
  const tags = form.tagsToSet.value.map((id, index) => (
    <Fragment key={id}>
      {index > 0 && ', '}
      <NavName navType={MailNavType.Tag} navId={id} />
    </Fragment>
  ));
  const targets = autoForwardTargets.map((target) => (
    <div key={target.email}>
      {describeMailbox(target)}
      {!target.verified && (
        <SettingsTag>{t('setting.mailSettings.autoForwarding.pendingVerification')}</SettingsTag>
      )}
    </div>
  ));
  // A falsy content drops its line below. The length checks are needed because an empty array is
  // truthy and would leave a label with nothing beside it. Labels also serve as React keys, so
  // they have to differ from each other.
  const lines: [label: string, content: ReactNode][] = [
    [t('setting.rules.action.permanentDelete'), form.deletePermanently && yes],
    [
      t(`${keys}.moveToFolder`),
      folderId && <NavName navType={MailNavType.Folder} navId={folderId} />,
    ],
    [t(`${keys}.setLabel`), tags.length > 0 && tags],
    [t('setting.rules.action.markAsRead'), form.markAsRead && yes],
    [t('setting.rules.action.markAsImportance'), form.markAsImportant && yes],
    [t('setting.rules.action.markAsFollowUp'), form.markAsFollowUp && yes],
    [t('setting.rules.action.autoForward'), targets.length > 0 && targets],
    [t(`${keys}.autoReply`), form.autoReply.value],
    [t('setting.rules.stop'), form.disableOtherRule && yes],
  ];
  return (
    <>
      <SettingsBlockTitleV2>{t('setting.rules.actions')}</SettingsBlockTitleV2>
      {lines.map(
        ([label, content]) =>
          content && <FilterRuleInfoLine key={label} label={label} content={content} />,
      )}
    </>
  );
}

interface DetailProps {
  ruleDetail: RuleDetail;
  onCancel: () => void;
}

function MailFilterRuleDetailModal({ ruleDetail: { conditions, actions }, onCancel }: DetailProps) {
  const { t } = useTranslation();
  const titleOption = { title: t(`${keys}.detail.title`), closable: true };
  return (
    <CorVaneModal open hideFooter size="M" titleOption={titleOption} onCancel={onCancel}>
      {conditions && <ConditionsDetail conditions={conditions} />}
      <ActionsDetail actions={actions} />
    </CorVaneModal>
  );
}

/**
 * The imperative API ends a call through `onFinish`; closing is the one way this dialog can end.
 */
const AwaitedModal = ({
  ruleDetail,
  onFinish,
}: Pick<DetailProps, 'ruleDetail'> & { onFinish: () => void }) => (
  <MailFilterRuleDetailModal ruleDetail={ruleDetail} onCancel={onFinish} />
);

export function useMailFilterRuleDetailModal() {
  const { show, ctxHolder } = useComponentToImperativeAPI(AwaitedModal);
  return { showModal: show, mailFilterRuleDetailModal: ctxHolder };
}

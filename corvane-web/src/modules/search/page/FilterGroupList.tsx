import { CloseIcon, focusRingCss, resetNativeButtonCss, textEllipsisCss } from 'corvane-component';
import { MailNavType } from 'corvane-interface';
import { useState } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { formatCount } from '#web/utils/index.ts';
import { getNavTitle, useNavigation } from '../mailViews.ts';
import type { FilterGroup, FilterOption } from './filterGroups.ts';

const collapsedCount = 5;

const Group = styled.fieldset`
  min-width: 0;
  margin: 16px -8px 0;
  padding: 0;
  border: 0;

  legend {
    padding: 0 8px 4px;
    color: ${({ theme }) => theme.colorTextPrimary};
    font-size: ${({ theme }) => theme.fontSizeS};
    font-weight: 600;
  }
`;

const Option = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  box-sizing: border-box;
  display: flex;
  align-items: center;
  gap: 8px;
  width: 100%;
  height: 28px;
  padding: 0 8px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  color: ${({ theme }) => theme.colorTextPrimary};
  font-size: 13px;
  text-align: start;
  cursor: pointer;

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &[aria-pressed='true'] {
    background: ${({ theme }) => theme.menuActiveItemColorBackground};
    font-weight: 500;
  }

  &[aria-expanded] {
    color: ${({ theme }) => theme.colorTextLink};
  }

  span {
    ${textEllipsisCss}
    flex: 1;
  }

  small {
    color: ${({ theme }) => theme.colorTextSecondary};
    font-size: ${({ theme }) => theme.fontSizeS};
    font-variant-numeric: tabular-nums;
  }
`;

type OnChoose = (key: FilterGroup['key'], value?: string) => void;

/** Ways to narrow the results, each with the number of results that it leaves. */
export function FilterGroupList(props: { groups: FilterGroup[]; onChoose: OnChoose }) {
  return props.groups
    .filter(({ options }) => options.length > 0)
    .map((group) => <GroupOptions key={group.key} group={group} onChoose={props.onChoose} />);
}

function GroupOptions({ group, onChoose }: { group: FilterGroup; onChoose: OnChoose }) {
  const { t } = useTranslation();
  const { navigationData } = useNavigation();
  const [isExpanded, setIsExpanded] = useState(false);
  const { key, title, options } = group;
  const isChecked = group.isChecked();

  function getLabel({ label, value }: FilterOption): string {
    if (label || key === 'FromIds') return label || value;
    if (key === 'FolderIds') {
      return getNavTitle({ navType: MailNavType.Folder, navId: value }, navigationData, t);
    }
    const field = key === 'IsRead' ? 'hasRead' : 'hasAttachment';
    return t(`search.${field}.${value === 'true'}`);
  }

  return (
    <Group>
      <legend>{title}</legend>
      {options.slice(0, isExpanded ? undefined : collapsedCount).map((option) => (
        <Option
          key={option.value}
          aria-pressed={isChecked}
          onClick={() => onChoose(key, isChecked ? undefined : option.value)}
        >
          <span title={key === 'FromIds' ? option.value : undefined}>{getLabel(option)}</span>{' '}
          <small>{formatCount(option.count)}</small>
          {isChecked && <CloseIcon size={12} />}
        </Option>
      ))}
      {options.length > collapsedCount && (
        <Option aria-expanded={isExpanded} onClick={() => setIsExpanded(!isExpanded)}>
          {t(isExpanded ? 'search.filter.showFewer' : 'search.filter.showAll')}
        </Option>
      )}
    </Group>
  );
}

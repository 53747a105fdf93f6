import { CloseIcon, IconButton, textEllipsisCss } from 'corvane-component';
import type { CSSProperties, ReactNode } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { RowChip } from '../list/rows/RowTags.tsx';
import { useNavigation } from './useNavigation.ts';

const Line = styled.div`
  display: flex;
  align-items: center;
  gap: 4px;
  min-width: 0;

  &:empty {
    display: none;
  }
`;

const Chip = styled(RowChip)`
  display: inline-flex;
  align-items: center;
  gap: 2px;
  max-width: 200px;
  font-size: ${({ theme }) => theme.fontSizeS};
  line-height: 20px;

  > span {
    ${textEllipsisCss}
  }
`;

/** Chips for those of the ids that name a tag of the user. */
export function MailTags({
  prefix,
  tagIds,
  onRemoveTag,
  tagStyle,
  isMultiLine,
}: {
  prefix?: ReactNode;
  tagIds: readonly string[];
  onRemoveTag?: (tagId: string) => void;
  tagStyle?: CSSProperties;
  isMultiLine?: boolean;
}) {
  const { t } = useTranslation();
  const { tagsIdMap } = useNavigation().navigationData;
  const tags = tagIds.flatMap((id) => tagsIdMap[id] ?? []).filter(({ isSystem }) => !isSystem);
  return (
    <Line style={{ flexWrap: isMultiLine ? 'wrap' : 'nowrap' }}>
      {prefix}
      {tags.map(({ id, name, color }) => {
        const style: CSSProperties & { '--tag'?: string } = {
          ...tagStyle,
          '--tag': color || undefined,
        };
        return (
          <Chip key={id} style={style}>
            <span title={name}>{name}</span>
            {onRemoveTag && (
              <IconButton
                size={16}
                title={t('mail.tag.chip.remove', { name })}
                icon={<CloseIcon size={10} />}
                onClick={() => onRemoveTag(id)}
              />
            )}
          </Chip>
        );
      })}
    </Line>
  );
}

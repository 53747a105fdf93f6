/*
 * Turns a mail's tag ids into coloured chips for a list row. The ids are looked up in the shared
 * navigation data; the first two tags get a chip with their name, and the rest are folded into one
 * "+n" chip whose tooltip names them.
 */
import { textEllipsisCss } from 'corvane-component';
import { DefaultTagColor } from 'corvane-core-sdk/constants';
import type { CSSProperties } from 'react';
import { styled } from 'styled-components';
import { listSeparator } from '#web/utils/strings.ts';
import { useNavigation } from '../../shared/useNavigation.ts';

const maxShownTags = 2;

export const RowChip = styled.span`
  ${textEllipsisCss}
  min-width: 20px;
  max-width: 96px;
  padding: 0 6px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  background: color-mix(in srgb, var(--tag, ${DefaultTagColor}) 16%, transparent);
  color: color-mix(in srgb, var(--tag, ${DefaultTagColor}) 35%, ${({ theme }) => theme.colorTextPrimary});
  font-size: 11px;
  font-weight: 500;
  line-height: 16px;
`;

/** Names a mail's folder in a list that spans several. */
export const FolderChip = styled(RowChip)`
  max-width: 144px;
`;

export function RowTags({ tagList }: { tagList: readonly string[] }) {
  const { tagsIdMap } = useNavigation().navigationData;
  // Ids without an entry vanish here, and system tags go before the cut, so neither takes up a
  // chip or adds to the "+n".
  const tags = tagList.flatMap((id) => tagsIdMap[id] ?? []).filter(({ isSystem }) => !isSystem);
  const others = tags.slice(maxShownTags).map(({ name }) => name);
  return (
    <>
      {tags.slice(0, maxShownTags).map(({ id, name, color }) => {
        // An empty colour leaves the property off, so the chip's CSS falls back to
        // DefaultTagColor.
        const style: CSSProperties & { '--tag'?: string } = { '--tag': color || undefined };
        return (
          <RowChip key={id} title={name} style={style}>
            {name}
          </RowChip>
        );
      })}
      {others.length > 0 && (
        <RowChip title={others.join(listSeparator())}>+{others.length}</RowChip>
      )}
    </>
  );
}

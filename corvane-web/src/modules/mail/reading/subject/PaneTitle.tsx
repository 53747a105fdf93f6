/*
 * Lays out the top of the reading pane: the subject with its tags on the left, the action buttons
 * on the right. A skeleton stands in for the subject while the item loads. The tags are left out
 * for an opened EML file, and the pane's own actions come before the extra ones.
 */
import { styled } from 'styled-components';
import { skeletonCss } from '#web/components/index.ts';
import { isOpenedEmlFile } from '../../commands/index.ts';
import { type HeaderActionItem, HeaderActions, toHeaderActions } from '../header/HeaderActions.tsx';
import { appearLateCss } from '../paneLayout.ts';
import type { DetailPaneProps } from '../paneProps.ts';
import { MailDetailSubject } from './MailDetailSubject.tsx';
import { SubjectTags, type TaggedItem } from './SubjectTags.tsx';

/**
 * The buttons are as high as one line of the subject, 28px, so they line up with its first line
 * when it wraps.
 */
const Row = styled.div`
  display: flex;
  align-items: flex-start;
  gap: 16px;
  padding: 16px 0;

  > :last-child {
    height: 28px;
  }
`;

const SubjectAndTags = styled.div`
  display: flex;
  flex: 1;
  flex-wrap: wrap;
  align-items: flex-start;
  gap: 0 8px;
  min-width: 0;
  min-height: 28px;

  /* Leaves room for the tag button, which would look lost on a line of its own. */
  > h2 {
    max-width: calc(100% - 32px);
  }
`;

/**
 * The padding and the bar add up to 5 + 18 + 5 = 28px, the height of one subject line, so the row
 * doesn't jump when a short subject replaces it.
 */
const Skeleton = styled.div`
  ${appearLateCss}
  width: 56%;
  padding: 5px 0;

  &::before {
    content: '';
    ${skeletonCss}
    display: block;
    height: 18px;
  }
`;

interface PaneTitleProps extends Pick<DetailPaneProps, 'highlightKeywords' | 'extraHeaderActions'> {
  item?: TaggedItem & { subject?: string; folderId?: string };
  /**
   * Independent of `item`: with both set, the skeleton and the subject are shown together.
   */
  isLoading?: boolean;
  actions?: readonly HeaderActionItem[];
}

/** The subject with its tags, and the buttons that act on the whole pane. */
export function PaneTitle(props: PaneTitleProps) {
  const { item, isLoading, highlightKeywords, actions = [], extraHeaderActions } = props;
  return (
    <Row>
      <SubjectAndTags>
        {isLoading && <Skeleton />}
        {item && <MailDetailSubject subject={item.subject} highlightKeywords={highlightKeywords} />}
        {item && !isOpenedEmlFile(item) && (
          <SubjectTags type={item.type} id={item.id} tagList={item.tagList} />
        )}
      </SubjectAndTags>
      <HeaderActions items={[...actions, ...toHeaderActions(extraHeaderActions)]} />
    </Row>
  );
}

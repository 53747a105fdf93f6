/*
 * Wraps the content of a mail row in a popover that follows the mouse and shows the mail's AI
 * summary or, failing that, the reason for its AI tag. Both come from loosely typed extra data, so
 * they are checked before use.
 */
import { FollowMousePopover } from 'corvane-component';
import { jsonParse } from 'corvane-spec';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import * as z from 'zod/mini';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useGetNavigationData } from '../../shared/useGetNavigationData.ts';
import type { MailRowData } from '../data/listItems.ts';

const abstractSchema = z.object({ tagId: z.string(), abstract: z.string() });

/** The assistant's reason for a tag that it gave a mail. */
export function parseMailAiTagAbstract(json: string | undefined) {
  if (!json) return undefined;
  const parsed = jsonParse(json);
  // Malformed JSON and JSON of another shape both end as undefined, since safeParse reports a
  // failure without throwing.
  return parsed.isOk() ? abstractSchema.safeParse(parsed.value).data : undefined;
}

const FullHeight = styled.div`
  > div {
    height: 100%;
  }
`;

export function AiHoverCard({ mail, children }: { mail: MailRowData; children: ReactNode }) {
  const { t } = useTranslation();
  const { getNavigationData } = useGetNavigationData();
  // Spread last, extData wins where both have the same key.
  const extra = { ...mail.clientExtraInfo, ...mail.extData };
  const [summary, abstractJson] = [extra.aiSummary, extra.aiTagAbstract].map((value) =>
    typeof value === 'string' ? value : undefined,
  );
  const tagged = parseMailAiTagAbstract(abstractJson);
  const tagName = tagged && getNavigationData().tagsIdMap[tagged.tagId]?.name;
  // A tag that the navigation data doesn't know leaves the reason without a name before it.
  const content =
    summary || (tagName ? tagName + t('common.colon') + tagged.abstract : tagged?.abstract);
  if (!content) return children;
  return (
    <FullHeight>
      <FollowMousePopover content={content}>{children}</FollowMousePopover>
    </FullHeight>
  );
}

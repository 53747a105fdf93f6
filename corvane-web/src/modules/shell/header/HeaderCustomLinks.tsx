/*
 * Shows the configured links of the feature set as a row of text buttons, each of which opens its
 * address externally. Entries without a text or an address are dropped, and without a usable entry
 * nothing is rendered.
 */
import { focusRingCss, resetNativeButtonCss, textEllipsisCss } from 'corvane-component';
import type { ReactNode } from 'react';
import { styled } from 'styled-components';
import { useFeatureSet, useUserAgent } from '#web/hooks/index.ts';

/** Many or long links shrink before they take the room of the search. */
const Links = styled.div`
  display: flex;
  max-width: 24vw;
`;

/**
 * In the flex row a button can shrink down to 48 pixels, and the ellipsis then cuts its text.
 */
const LinkButton = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  ${textEllipsisCss}
  min-width: 48px;
  height: 32px;
  padding: 0 9px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  font-weight: 500;

  &:hover {
    background: ${({ theme }) => theme.buttonColorDefaultHoverBackground};
  }

  &:active {
    background: ${({ theme }) => theme.buttonColorDefaultActiveBackground};
  }
`;

/** The links that the organisation adds to the header. */
export function HeaderCustomLinks() {
  // Returning an empty array from `flatMap` filters and maps in one pass. The content doubles as
  // the React key, so it should differ between links.
  const links = useFeatureSet().headerCustomLinks.flatMap(({ content, link }) =>
    content && link ? <CustomLink key={String(content)} name={content} url={link} /> : [],
  );
  return links.length > 0 && <Links>{links}</Links>;
}

/**
 * A name can be any React node, but the `title` attribute takes only text. A plain string is
 * repeated there, so the full name stays readable when the button cuts it.
 */
function CustomLink({ name, url }: { name: ReactNode; url: string }) {
  const { openLinkExternal } = useUserAgent();
  return (
    <LinkButton
      type="button"
      title={typeof name === 'string' ? name : undefined}
      onClick={() => openLinkExternal({ url })}
    >
      {name}
    </LinkButton>
  );
}

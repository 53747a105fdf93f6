import { CorVaneButton } from 'corvane-component';
import type { ReactNode } from 'react';
import { useFeatureSet, useUserAgent } from '#web/hooks/index.ts';

/** The links that the organisation adds to the header. */
export function HeaderCustomLinks() {
  return useFeatureSet().headerCustomLinks.map(
    ({ content, link }) =>
      content && link && <CustomLink key={String(content)} name={content} url={link} />,
  );
}

function CustomLink({ name, url }: { name: ReactNode; url: string }) {
  const { openLinkExternal } = useUserAgent();
  return (
    <CorVaneButton
      type="text"
      style={{ color: 'inherit' }}
      onClick={() => openLinkExternal({ url })}
    >
      {name}
    </CorVaneButton>
  );
}

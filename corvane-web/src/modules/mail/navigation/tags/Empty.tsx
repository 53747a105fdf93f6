import type { CSSProperties, ReactNode } from 'react';
import { styled } from 'styled-components';
import { Result } from '#web/components/index.ts';

const Panel = styled.div`
  display: grid;
  place-content: center;
  justify-items: center;
`;

/** An empty or failed panel. Without `imageUrl` it has the kit's picture, which follows the theme. */
export function Empty({
  imageUrl,
  style,
  ...texts
}: {
  imageUrl?: string;
  title?: ReactNode;
  subTitle?: ReactNode;
  extra?: ReactNode;
  style?: CSSProperties;
}) {
  return (
    <Panel style={style}>
      {imageUrl && <img src={imageUrl} alt="" />}
      <Result type="noContent" noImage={Boolean(imageUrl)} style={{ padding: 0 }} {...texts} />
    </Panel>
  );
}

import { styled } from 'styled-components';

const Track = styled.div`
  overflow: hidden;
  height: 4px;
  border-radius: 2px;
  background: ${({ theme }) => theme.colorOverlayPress};

  > div {
    height: 100%;
    border-radius: inherit;
    background: ${({ theme }) => theme.colorProgressStroke};
    transition: width 200ms;
  }
`;

export function ProgressBar(props: { label: string; percent: number; color?: string }) {
  const percent = Math.min(100, props.percent);
  const style = { width: `${percent}%`, minWidth: percent > 0 ? 4 : 0, background: props.color };
  return (
    <Track role="progressbar" aria-label={props.label} aria-valuenow={Math.floor(percent)}>
      <div style={style} />
    </Track>
  );
}

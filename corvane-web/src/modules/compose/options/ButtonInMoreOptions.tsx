import type { ButtonProps } from 'antd';
import { CorVaneButton } from 'corvane-component';

export function ButtonInMoreOptions({ style, ...props }: ButtonProps) {
  const layout = { display: 'inline-flex', alignItems: 'center', gap: 4 };
  return <CorVaneButton type="text" size="small" style={{ ...layout, ...style }} {...props} />;
}

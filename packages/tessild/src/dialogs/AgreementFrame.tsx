import { styled } from 'styled-components';
import { settings } from '../settings.ts';

/** The usage agreement is the same in all languages of the dialogs. */
export const agreementTexts = {
  title: '文档AI使用承诺函',
  confirm: '我已阅读并同意以上内容',
  reject: '拒绝',
};

const Frame = styled.iframe`
  display: block;
  flex: auto;
  box-sizing: border-box;
  width: 100%;
  border: 0;
  background: #fff;
`;

export const AgreementFrame = ({ height }: { height?: number }) => (
  <Frame title={agreementTexts.title} src={settings.agreementUrl || undefined} style={{ height }} />
);

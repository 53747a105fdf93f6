import {
  CheckCircleFilled,
  CloseCircleFilled,
  ExclamationCircleFilled,
  InfoCircleFilled,
  LoadingOutlined,
} from '@ant-design/icons';

/** The control library's icons of toasts and questions, which it has read out as "check-circle". */
export const typeIcons = {
  info: <InfoCircleFilled aria-hidden />,
  success: <CheckCircleFilled aria-hidden />,
  error: <CloseCircleFilled aria-hidden />,
  warning: <ExclamationCircleFilled aria-hidden />,
  confirm: <ExclamationCircleFilled aria-hidden />,
  loading: <LoadingOutlined aria-hidden />,
};

import { getFileExtensionByName } from 'corvane-spec';
import { type ReactNode, useState } from 'react';
import { styled } from 'styled-components';
import { useRunningFn } from '../../hooks/useRunningFn.ts';
import {
  CloseIcon,
  DocumentIcon,
  DownloadIcon,
  ForwardIcon,
  OpenTabIcon,
  Print20Icon,
  RefreshIcon,
} from '../../icons/index.ts';
import { CorVaneButton } from '../button/CorVaneButton.ts';
import { CorVaneTooltip } from '../tooltip/CorVaneTooltip.tsx';
import { Header, PreviewActionItem } from './Header.tsx';
import {
  IFramePreview,
  type IFramePreviewHandle,
  type IFramePreviewProps,
} from './IFramePreview.tsx';
import { ImagePreview, type ImagePreviewTexts } from './ImagePreview.tsx';
import { type PreviewOption, PreviewOptionType } from './previewOption.ts';
import { SideNavigation, type SideNavigationProps } from './SideNavigation.tsx';
import { PreviewNotice, UnsupportedPreview } from './UnsupportedPreview.tsx';

export interface PreviewLayerTexts
  extends ImagePreviewTexts,
    Pick<SideNavigationProps, 'prevText' | 'nextText'> {
  closeText: string;
  downloadText: string;
  forwardText: string;
  refreshText: string;
  openAfterDownloadText: string;
  openInNewTabText: string;
  viewAfterDownloadText: string;
  /** The accessible name of a document's frame. */
  documentText: string;
  previewEmlText?: string;
  saveEmlToInboxAndOpenText?: string;
  printFuncLoadingText?: string;
  printActionText?: string;
}

/** What can be done with one file; an action without its handler is not offered. */
export interface PreviewFileActions {
  onDownload?: () => unknown;
  onForward?: () => unknown;
  onOpenAfterDownload?: () => unknown;
  onOpenInNewTab?: () => unknown;
  onPreviewEml?: () => unknown;
  onSaveEmlToInboxAndOpen?: () => unknown;
  /** Greys out the actions that take the file out of the preview. */
  downloadShareDisabled?: boolean;
  downloadShareDisabledTooltip?: string;
}

export interface PreviewRestrictions {
  printDisabled?: boolean;
  printDisabledTooltip?: string;
  disableSelectionAndContextMenu?: boolean;
}

export interface PreviewLayerProps
  extends PreviewLayerTexts,
    PreviewFileActions,
    PreviewRestrictions,
    Pick<IFramePreviewProps, 'startPrinting'>,
    SideNavigationProps {
  title: ReactNode;
  option?: PreviewOption;
  loading?: boolean;
  /** Shown over the empty content while `loading`. */
  loadingIndicator?: ReactNode;
  hidePrintButton?: boolean;
  onRefresh?: () => void;
  onClose?: () => void;
}

const Layer = styled.div`
  display: flex;
  flex-direction: column;
  height: 100%;
  background: ${({ theme }) => theme.colorBackgroundLayout};
  color: ${({ theme }) => theme.colorTextPrimary};
`;

const Stage = styled.div`
  position: relative;
  flex: 1;
  min-height: 0;
`;

const Separator = styled.span`
  width: 1px;
  height: 20px;
  margin: 0 8px;
  background: currentColor;
  opacity: 0.2;

  &:first-child,
  &:last-child {
    display: none;
  }
`;

/** One file with its header and actions; it fills its parent, be that a dialog or a tab. */
export function PreviewLayer(props: PreviewLayerProps) {
  const { option, loading, onClose, disableSelectionAndContextMenu: isProtected } = props;
  const [frame, setFrame] = useState<IFramePreviewHandle | null>(null);
  const [imageActions, setImageActions] = useState<ReactNode>();

  function renderContent(): ReactNode {
    if (loading) return props.loadingIndicator;
    if (!option) {
      console.error('PreviewLayer: option must be given unless loading is true.');
      return <PreviewNotice>error</PreviewNotice>;
    }
    switch (option.type) {
      case PreviewOptionType.Iframe:
        return (
          <IFramePreview
            key={option.iframeSrc}
            ref={setFrame}
            src={option.iframeSrc}
            title={props.documentText}
            loadFailedText={props.loadFailedText}
            disablePrint={!option.enablePrint || Boolean(props.printDisabled)}
            disableSelectionAndContextMenu={isProtected}
            startPrinting={props.startPrinting}
          />
        );
      case PreviewOptionType.Image:
        return (
          <ImagePreview
            key={option.imageSrc}
            {...props}
            src={option.imageSrc}
            name={option.name}
            setActions={setImageActions}
          />
        );
      case PreviewOptionType.Unsupported:
        return (
          <UnsupportedPreview
            iconUrl={option.iconUrl}
            message={(props.onPreviewEml && option.fileName) || option.message}
            additionalAction={renderEmlAction(option.fileName, props) ?? renderViewAction(props)}
          />
        );
      default:
        return (
          <PreviewNotice role="alert">{option.errorMessage || props.loadFailedText}</PreviewNotice>
        );
    }
  }

  const actions = (
    <>
      {imageActions}
      {renderPrintAction(props, frame)}
      <Separator />
      {renderFileActions(props)}
      {onClose && (
        <PreviewActionItem
          title={props.closeText}
          icon={<CloseIcon size={20} />}
          onClick={onClose}
        />
      )}
    </>
  );
  return (
    <Layer>
      <Header title={props.title} actions={actions} />
      <Stage
        style={{ userSelect: isProtected ? 'none' : undefined }}
        onContextMenu={(event) => isProtected && event.preventDefault()}
      >
        {renderContent()}
        {(props.onPrev || props.onNext) && <SideNavigation {...props} />}
      </Stage>
    </Layer>
  );
}

function renderFileActions(props: PreviewLayerProps) {
  const sharing = {
    disabled: props.downloadShareDisabled,
    disabledTooltip: props.downloadShareDisabledTooltip,
  };
  const actions = [
    [props.refreshText, RefreshIcon, props.onRefresh, {}],
    [props.openInNewTabText, OpenTabIcon, props.onOpenInNewTab, {}],
    [props.openAfterDownloadText, DocumentIcon, props.onOpenAfterDownload, sharing],
    [props.forwardText, ForwardIcon, props.onForward, sharing],
    [props.downloadText, DownloadIcon, props.onDownload, sharing],
  ] as const;
  return actions.map(
    ([title, Icon, onClick, policy]) =>
      onClick && (
        <PreviewActionItem
          key={title}
          title={title}
          icon={<Icon size={20} />}
          onClick={onClick}
          {...policy}
        />
      ),
  );
}

function renderPrintAction(props: PreviewLayerProps, frame: IFramePreviewHandle | null) {
  const { option, printActionText, printFuncLoadingText, printDisabled } = props;
  const isPrintable = option?.type === PreviewOptionType.Iframe && option.enablePrint;
  if (props.hidePrintButton || !isPrintable || !printActionText || !printFuncLoadingText) {
    return null;
  }
  const isPreparing = !printDisabled && !frame?.print && !frame?.hasFailed;
  const failure = frame?.hasFailed ? props.loadFailedText : undefined;
  return (
    <PreviewActionItem
      title={isPreparing ? printFuncLoadingText : printActionText}
      icon={<Print20Icon size={20} />}
      disabled={printDisabled || !frame?.print}
      disabledTooltip={printDisabled ? props.printDisabledTooltip : failure}
      onClick={frame?.print}
    />
  );
}

function ActionButton({
  run,
  disabled,
  disabledTooltip,
  children,
}: {
  run?: () => unknown;
  disabled?: boolean;
  disabledTooltip?: string;
  children: ReactNode;
}) {
  const [isRunning, start] = useRunningFn(async () => run?.());
  return (
    <CorVaneTooltip title={disabled && disabledTooltip}>
      <CorVaneButton type="primary" disabled={disabled} loading={isRunning} onClick={() => start()}>
        {children}
      </CorVaneButton>
    </CorVaneTooltip>
  );
}

function renderEmlAction(fileName: string | undefined, props: PreviewLayerProps) {
  if (!fileName || getFileExtensionByName(fileName) !== 'eml') return undefined;
  const action = [
    { text: props.previewEmlText, run: props.onPreviewEml },
    { text: props.saveEmlToInboxAndOpenText, run: props.onSaveEmlToInboxAndOpen },
  ].find(({ text, run }) => text && run);
  return action && <ActionButton run={action.run}>{action.text}</ActionButton>;
}

function renderViewAction(props: PreviewLayerProps) {
  const run = props.onOpenAfterDownload ?? props.onDownload;
  const disabled = props.downloadShareDisabled;
  return (
    run && (
      <ActionButton
        run={run}
        disabled={disabled}
        disabledTooltip={props.downloadShareDisabledTooltip}
      >
        {props.viewAfterDownloadText}
      </ActionButton>
    )
  );
}

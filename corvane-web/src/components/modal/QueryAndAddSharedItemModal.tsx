import { CorVaneModal } from './CorVaneModal.tsx';
import { DesignSpecButtonTextProvider } from './designSpec.tsx';
import {
  QueryAndAddSharedItem,
  type QueryAndAddSharedItemProps,
} from './QueryAndAddSharedItem.tsx';

export interface QueryAndAddSharedItemModalProps extends QueryAndAddSharedItemProps {
  title: string;
  onHide: () => void;
}

/** The dialog in which somebody's shared item is found and added; it closes once one was added. */
export function QueryAndAddSharedItemModal({
  title,
  onHide,
  onAddSharedItem,
  ...others
}: QueryAndAddSharedItemModalProps) {
  return (
    <CorVaneModal
      open
      hideFooter
      size="S"
      titleOption={{ title, closable: true }}
      onCancel={onHide}
    >
      <DesignSpecButtonTextProvider>
        <QueryAndAddSharedItem
          {...others}
          onAddSharedItem={async (params) => {
            const response = await onAddSharedItem(params);
            if (response.isSuccess) onHide();
            return response;
          }}
        />
      </DesignSpecButtonTextProvider>
    </CorVaneModal>
  );
}

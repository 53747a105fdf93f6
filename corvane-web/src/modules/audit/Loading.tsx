import { CentringWrapper } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { assetsResolver } from '#web/service/assets/index.ts';

export function Loading({ size = 32 }: { size?: number }) {
  const { t } = useTranslation();
  const src = assetsResolver.resolve('image/loading.gif');
  return (
    <CentringWrapper role="status" style={{ padding: 12 }}>
      <img src={src} width={size} height={size} alt={t('misctext.loading')} />
    </CentringWrapper>
  );
}

export const TableLoading = () => <Loading size={20} />;

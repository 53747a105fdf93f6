import { useTranslation } from '#web/hooks/useTranslation.ts';
import { assetsResolver } from '#web/service/assets/index.ts';

export function Loading() {
  const { t } = useTranslation();
  return (
    <div role="status" style={{ padding: 48, textAlign: 'center' }}>
      <img src={assetsResolver.resolve('image/loading.gif')} alt={t('misctext.loading')} />
    </div>
  );
}

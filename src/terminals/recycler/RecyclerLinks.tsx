import { ExternalLink } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { openUrl } from '../../platform/opener.ts';
import { openOwnerPanel } from '../../session/ownerPanel.ts';
import { Button } from '../../ui/Button.tsx';
import { type CashRecyclerConfig, deviceUiUrl } from './recyclerConfig.ts';

/** Lead to the machine's pages: in the owner panel, and its own where its address is known. */
export function RecyclerLinks({ config }: { config: CashRecyclerConfig }) {
  const t = useLanguageStore((state) => state.t);
  const machinePage = deviceUiUrl(config);
  return (
    <>
      <Button kind="quiet" icon={ExternalLink} onPress={() => void openOwnerPanel('/owner/cashrecycler')}>
        {t('cashrecycler_open_owner_panel')}
      </Button>
      {machinePage && (
        <Button kind="quiet" icon={ExternalLink} onPress={() => openUrl(machinePage)}>
          {t('cashrecycler_open_device_ui')}
        </Button>
      )}
    </>
  );
}

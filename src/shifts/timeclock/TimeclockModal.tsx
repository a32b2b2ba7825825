import { Clock } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { Notice } from '../../ui/Notice.tsx';
import { QrCode } from '../../ui/QrCode.tsx';
import style from './TimeclockModal.module.css';
import { followTimeclockToken } from './timeclockToken.ts';

interface Props {
  visible: boolean;
  onClose: () => void;
}

const CODE_SIZE = 260;

/** Staff clock in and out by scanning this with their phone. Each showing begins without a code. */
export const TimeclockModal = ({ visible, onClose }: Props) => visible && <Timeclock onClose={onClose} />;

function Timeclock({ onClose }: Pick<Props, 'onClose'>) {
  const t = useLanguageStore((state) => state.t);
  const [token, setToken] = useState<string | null>('');
  useEffect(() => followTimeclockToken(setToken), []);
  return (
    <Dialog title={t('timeclock_title')} icon={Clock} onClose={onClose}>
      <div className={style.clock}>
        {token === null ? <Notice text={t('server_update_required')} /> : <QrCode value={token} size={CODE_SIZE} />}
        <p>{t('timeclock_hint')}</p>
      </div>
    </Dialog>
  );
}

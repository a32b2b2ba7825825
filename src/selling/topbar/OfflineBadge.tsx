import { CloudOff } from 'lucide-react';
import { useOfflineQueueStore } from '../../session/offlineQueueStore.ts';
import style from './PosTopBar.module.css';

/** The service is out of reach, or something still waits for it. */
export function OfflineBadge({ onPress }: { onPress: () => void }) {
  const isOnline = useOfflineQueueStore((state) => state.isOnline);
  const waiting = useOfflineQueueStore((state) => state.queue.length);
  if (isOnline && !waiting) return null;
  return (
    <button type="button" className={style.offline} onClick={onPress}>
      <CloudOff />
      {waiting ? `${waiting} offline` : 'Offline'}
    </button>
  );
}

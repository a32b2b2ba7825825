import { CloudOff } from 'lucide-react';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import style from './PosTopBar.module.css';

/** The service is out of reach, or something still waits for it. */
export function OfflineBadge({ onPress }: { onPress: () => void }) {
  const isOnline = useOfflineQueueStore((state) => state.isOnline);
  const waiting = useOfflineQueueStore((state) => state.queue.length);
  if (isOnline && !waiting) return null;
  const word = waiting ? 'offline' : 'Offline';
  return (
    <button
      type="button"
      className={style.offline}
      aria-label={waiting ? `${waiting} ${word}` : word}
      onClick={onPress}
    >
      <CloudOff />
      {waiting > 0 && waiting}
      <span>{word}</span>
    </button>
  );
}

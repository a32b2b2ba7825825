import { useEffect, useState } from 'react';
import { lastKnownText } from '../service/orders/openTickets.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { Notice } from '../ui/Notice.tsx';

/** Above the tables and open tickets while the service is out of reach: from when they are. */
export function LastKnown() {
  const isOnline = useOfflineQueueStore((state) => state.isOnline);
  const [text, setText] = useState('');
  useEffect(() => {
    if (!isOnline) void lastKnownText().then(setText);
  }, [isOnline]);
  return !isOnline && text ? <Notice text={text} /> : null;
}

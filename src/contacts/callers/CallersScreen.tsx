import { Phone, PhoneIncoming, RefreshCw, User } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Badge } from '../../ui/Badge.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { Initial } from '../../ui/Initial.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { List, Row } from '../../ui/lists/List.tsx';
import { usePulling } from '../../ui/lists/usePulling.ts';
import { ScreenHead } from '../../ui/ScreenHead.tsx';
import { WhenLoaded } from '../WhenLoaded.tsx';
import style from './CallersScreen.module.css';
import { resolveAndShowCaller } from './callerCard.ts';
import { type CallerEvent, callTime, createCallerList } from './callerList.ts';

/** Who has called, so that an order can begin after the card has gone. */
export function CallersScreen() {
  const t = useLanguageStore((state) => state.t);
  const [list] = useState(createCallerList);
  const calls = useStore(list.calls);
  const { refreshing, isMissing } = useStore(list.store);
  const refresh = () => void list.refresh();
  const pulling = usePulling(refresh);
  useEffect(() => void list.load(), [list]);
  return (
    <div className={style.screen}>
      <ScreenHead
        tools={
          !isMissing && <IconButton icon={RefreshCw} label={t('refresh')} disabled={refreshing} onPress={refresh} />
        }
      >
        <PhoneIncoming />
        <div className={style.title}>
          <h1>{t('callers_title')}</h1>
          <p>{t('callers_subtitle')}</p>
        </div>
      </ScreenHead>
      {isMissing ? (
        <EmptyState icon={PhoneIncoming} title={t('caller_not_available')} />
      ) : (
        <div className={style.calls} aria-busy={refreshing} {...pulling}>
          <WhenLoaded loaded={calls} icon={PhoneIncoming} onRetry={() => void list.load()}>
            {(items) => (
              <List
                items={[...items]}
                renderRow={(call) => <Call key={call.id} call={call} />}
                empty={<EmptyState icon={PhoneIncoming} title={t('callers_empty')} />}
              />
            )}
          </WhenLoaded>
        </div>
      )}
    </div>
  );
}

const BADGES: Readonly<Record<string, string>> = { contact: 'caller_badge_contact', follower: 'caller_badge_follower' };

function Call({ call }: { call: CallerEvent }) {
  const t = useLanguageStore((state) => state.t);
  const { phone, matched, firstName, lastName, city, createdAt } = call;
  const badge = Object.hasOwn(BADGES, matched) ? BADGES[matched] : undefined;
  const name = [firstName, lastName].filter(Boolean).join(' ');
  return (
    <Row
      start={<Initial unknown={!badge}>{badge ? <User /> : <Phone />}</Initial>}
      title={name || phone}
      detail={[name && phone, city].filter(Boolean).join(' · ')}
      end={
        <span className={style.end}>
          {badge ? <Badge text={t(badge)} /> : <span>{t('caller_unknown')}</span>}
          <b>{callTime(createdAt)}</b>
        </span>
      }
      onPress={() => void resolveAndShowCaller(phone)}
    />
  );
}

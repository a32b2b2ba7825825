import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { userHasPermission } from '../../session/signedInUser.ts';
import { Button } from '../../ui/Button.tsx';
import { Card } from '../../ui/Card.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import style from './CashRecyclerScreen.module.css';
import { confirmMovement } from './recyclerMovement.ts';
import { useRecyclerScreenStore } from './recyclerScreenStore.ts';

/** For those who may take cash out of the machine or put it in. */
export function MovementCard() {
  const t = useLanguageStore((state) => state.t);
  const mayMove = useAuthStore(({ user }) => userHasPermission(user, 'pos.cash_recycler'));
  const { movementAmount, moving, movementMessage } = useRecyclerScreenStore();
  if (!mayMove) return null;
  const type = (typed: string) => useRecyclerScreenStore.setState({ movementAmount: typed.replace(/[^\d.,]/g, '') });
  return (
    <Card title={t('cashrecycler_movement_title')}>
      <p className={style.hint}>{t('cashrecycler_movement_doc_hint')}</p>
      <Field label={t('cashrecycler_movement_amount')}>
        <TextInput value={movementAmount} onChange={type} keyboard="decimal" large />
      </Field>
      <div className={style.ways}>
        <Button main busy={moving} onPress={() => confirmMovement('COLLECT')}>
          {t('cashrecycler_movement_collect')}
        </Button>
        <Button main busy={moving} onPress={() => confirmMovement('REPLENISH')}>
          {t('cashrecycler_movement_replenish')}
        </Button>
      </div>
      {movementMessage && (
        <p className={movementMessage.isGood ? style.good : style.bad} role="status">
          {movementMessage.text}
        </p>
      )}
    </Card>
  );
}

/*
 * Shows the owner's promotions, each to be switched or deleted, and in the same place the form for
 * a new one. Opening it loads the list and the menu, whose categories feed the form's pickers and
 * the product names in the rows. What appears follows the state: nothing while not visible, then a
 * note if the list answered 404, then the form if there is one, else the list. A successful change
 * ends in reload, which renews the list and then the shared promotions store.
 */
import { BadgePercent, Plus, Trash2 } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { showAlert } from '../../../platform/notices.ts';
import { fieldsOf, filledText } from '../../../platform/outsideData.ts';
import { api } from '../../../service/api.ts';
import { ApiFailure, statusOf } from '../../../service/apiFailure.ts';
import { deleteRecord } from '../../../service/newRecord.ts';
import { isOutcomeOpen } from '../../../service/openChoices.ts';
import { failureText } from '../../../service/refusalText.ts';
import type { MenuCategory } from '../../../shop/products/catalogue.ts';
import { readMenu } from '../../../shop/products/readCatalogue.ts';
import { Button } from '../../../ui/Button.tsx';
import { Dialog } from '../../../ui/dialogs/Dialog.tsx';
import { Switch } from '../../../ui/fields/Switch.tsx';
import { IconButton } from '../../../ui/IconButton.tsx';
import { EmptyState } from '../../../ui/lists/EmptyState.tsx';
import { List, Row } from '../../../ui/lists/List.tsx';
import { Notice } from '../../../ui/Notice.tsx';
import { Spinner } from '../../../ui/Spinner.tsx';
import { usePromotionsStore } from '../promotionsStore.ts';
import { type ListedPromotion, listedPromotionSummary, readListedPromotions } from './listedPromotion.ts';
import { newPromotion, pathOfPromotion } from './newPromotion.ts';
import { PromotionFields } from './PromotionFields.tsx';
import style from './PromotionsManagerModal.module.css';
import { EMPTY_PROMOTION_FORM, readPromotionForm } from './promotionForm.ts';

interface Props {
  visible: boolean;
  onClose: () => void;
}

/** The owner's editor of all promotions. What was typed stays while its host keeps it, also while it is not shown. */
export function PromotionsManagerModal({ visible, onClose }: Props) {
  const { t, language } = useLanguageStore();
  const [promotions, setPromotions] = useState<ListedPromotion[]>([]);
  const [loading, setLoading] = useState(false);
  const [unsupported, setUnsupported] = useState(false);
  const [error, setError] = useState('');
  const [categories, setCategories] = useState<MenuCategory[]>([]);
  /** Null while the list shows. */
  const [form, setForm] = useState<typeof EMPTY_PROMOTION_FORM | null>(null);
  const [saving, setSaving] = useState(false);
  /** The ids of those that are being switched or deleted. */
  const [changing, setChanging] = useState<readonly string[]>([]);
  // Number of the newest loadList. An older one that answers later sees a different number and
  // leaves the state alone, also the loading flag, since the newer one may still be running.
  const lastLoad = useRef(0);
  // Belongs to one form. Sending that form again must go through the same function, as it
  // remembers what an earlier attempt has left behind; startForm replaces it for the next form.
  const create = useRef(newPromotion());

  async function loadList() {
    lastLoad.current += 1;
    const load = lastLoad.current;
    setLoading(true);
    setError('');
    try {
      const { data } = await api.get('/pos/promotions');
      if (load !== lastLoad.current) return;
      setPromotions(readListedPromotions(data));
      setUnsupported(false);
    } catch (failure) {
      if (load !== lastLoad.current) return;
      // A 404 replaces the whole content by the note about an update; after other failures the
      // promotions loaded before stay, with the error below them.
      if (statusOf(failure) === 404) setUnsupported(true);
      else setError(failureText(failure, 'load_error'));
    }
    setLoading(false);
  }
  // As an effect event it need not be a dependency of the effect below; loadList is a new function
  // in each render and would start that effect over and over.
  const showList = useEffectEvent(loadList);

  useEffect(() => {
    if (!visible) return;
    void showList();
    const ended = new AbortController();
    // Closing or a change of language aborts this request, which rejects it; the categories then
    // stay, while a real failure empties them.
    api
      .get('/pos/menu', { params: { lang: language }, signal: ended.signal })
      .then(({ data }) => setCategories(readMenu(data)))
      .catch(() => ended.signal.aborted || setCategories([]));
    return () => ended.abort();
  }, [visible, language]);

  // The store is loaded without waiting for it, so callers are done as soon as the list here is.
  async function reload() {
    await loadList();
    void usePromotionsStore.getState().load();
  }

  // Runs one request for one row. The id stays in changing until the reload has ended, so
  // meanwhile the switch is disabled and a spinner takes the place of the delete button. loadList
  // catches its own failures, so the alert is about the request alone.
  async function change(
    { id }: ListedPromotion,
    request: () => Promise<unknown>,
    textOf: (failure: unknown) => string,
  ) {
    setChanging((ids) => [...ids, id]);
    try {
      await request();
      await reload();
    } catch (failure) {
      showAlert(t('error'), textOf(failure));
      // With an open outcome the service may have carried out the request in spite of the failure,
      // so the list is fetched to show what holds.
      if (isOutcomeOpen(failure)) void reload();
    } finally {
      setChanging((ids) => ids.filter((each) => each !== id));
    }
  }

  // Nothing is switched ahead of the answer: the switch shows isActive from the list, so it moves
  // only with the reload. A sentence from the service goes before the general text.
  const setActive = (promotion: ListedPromotion, isActive: boolean) =>
    change(
      promotion,
      () => api.put(pathOfPromotion(promotion.id), { isActive }),
      (failure) => sentenceOf(failure) ?? failureText(failure),
    );
  const askToRemove = (promotion: ListedPromotion) =>
    showAlert(t('promotions_title'), t('promotion_delete_confirm', { name: promotion.name }), [
      { label: t('cancel'), kind: 'cancel' },
      {
        label: t('delete_action'),
        kind: 'destructive',
        onPress: () =>
          void change(
            promotion,
            () => deleteRecord(pathOfPromotion(promotion.id)),
            (failure) => failureText(failure, 'delete_failed'),
          ),
      },
    ]);

  /** What was wrong before is no longer said. */
  const showForm = (next: typeof form) => {
    setForm(next);
    // The fields call this for each edit too, so a message disappears with the next change.
    setError('');
  };

  const startForm = () => {
    create.current = newPromotion();
    showForm(EMPTY_PROMOTION_FORM);
  };

  async function save() {
    if (!form) return;
    const read = readPromotionForm(form, t);
    if ('error' in read) {
      setError(read.error);
      return;
    }
    setSaving(true);
    setError('');
    try {
      await create.current(read.body);
      // Closes the form only after success, and before the reload, so that an error of the reload
      // shows under the list and not in a form that has already been sent.
      setForm(null);
      await reload();
    } catch (failure) {
      setError(statusOf(failure) === 404 ? t('server_update_required') : failureText(failure));
    } finally {
      setSaving(false);
    }
  }

  // Stays below the hooks: React needs them called in the same order in every render, also in a
  // hidden one.
  if (!visible) return null;
  if (unsupported)
    return (
      <Dialog title={t('promotions_title')} size="wide" onClose={onClose}>
        <EmptyState icon={BadgePercent} title={t('server_update_required')} />
      </Dialog>
    );

  const errorBox = error && (
    <div className={style.error}>
      <Notice tone="danger" text={error} />
    </div>
  );
  if (form)
    return (
      <Dialog
        title={t('promotion_new')}
        size="wide"
        sending={saving}
        onClose={onClose}
        footer={
          <>
            <Button main disabled={saving} onPress={() => showForm(null)}>
              {t('cancel')}
            </Button>
            <Button kind="primary" main busy={saving} onPress={save}>
              {t('promotion_save')}
            </Button>
          </>
        }
      >
        <PromotionFields form={form} categories={categories} onChange={showForm} />
        {errorBox}
      </Dialog>
    );

  // Inactive products are included, unlike in the form's picker, so a row can still name them.
  const productNames = new Map(categories.flatMap(({ products }) => products ?? []).map(({ id, name }) => [id, name]));
  // The empty state is held back while there is an error, so a failed load does not look like
  // having no promotions.
  return (
    <Dialog
      title={t('promotions_title')}
      size="wide"
      onClose={onClose}
      footer={
        <Button kind="primary" main icon={Plus} onPress={startForm}>
          {t('promotion_new')}
        </Button>
      }
    >
      <List
        items={promotions}
        loading={loading}
        empty={!error && <EmptyState icon={BadgePercent} title={t('promotions_empty')} />}
        renderRow={(promotion) => (
          <Row
            key={promotion.id}
            title={promotion.name}
            detail={
              <>
                {listedPromotionSummary(promotion, (id) => productNames.get(id), t)}
                {promotion.discountType === 'FREE_ITEM' && <p>{t('promotion_free_edit_in_panel')}</p>}
              </>
            }
            end={
              <div className={style.actions}>
                <Switch
                  label={t('promotion_active')}
                  checked={promotion.isActive !== false}
                  disabled={changing.includes(promotion.id)}
                  onChange={(isActive) => void setActive(promotion, isActive)}
                />
                {changing.includes(promotion.id) ? (
                  <span className={style.changing}>
                    <Spinner />
                  </span>
                ) : (
                  <IconButton icon={Trash2} label={t('delete_action')} quiet onPress={() => askToRemove(promotion)} />
                )}
              </div>
            }
          />
        )}
      />
      {errorBox}
    </Dialog>
  );
}

/** The service's sentence about a failure. */
function sentenceOf(failure: unknown): string | null {
  return filledText(fieldsOf(failure instanceof ApiFailure ? failure.response?.data : undefined).message);
}

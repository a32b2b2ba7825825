import { useLanguageStore } from '../../i18n/languageStore.ts';
import { reprintableItems, reprintChoices } from '../../printing/kitchen/kitchenReprint.ts';
import { Button } from '../../ui/Button.tsx';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { orderLabelOf } from './kitchenColumns.ts';
import style from './ReprintChoice.module.css';
import { closeReprint, doReprint, useReprintStore } from './reprint.ts';

/** Asks what of an order is to be printed for the kitchen once more. */
export function ReprintChoice() {
  const t = useLanguageStore((state) => state.t);
  const order = useReprintStore(({ target }) => target);
  if (!order) return null;
  const { courses, hasWithoutCourse } = reprintChoices(reprintableItems(order));
  return (
    <Dialog
      title={t('kds_reprint_title')}
      onClose={closeReprint}
      footer={
        <Button main onPress={closeReprint}>
          {t('cancel')}
        </Button>
      }
    >
      <p>{t('kds_reprint_info', { orderNo: orderLabelOf(order) })}</p>
      <div className={style.choices}>
        <Button kind="primary" main wide onPress={() => doReprint(order, 'all')}>
          {t(courses.length ? 'kds_reprint_all_courses' : 'kds_reprint_print')}
        </Button>
        {courses.map((course) => (
          <Button key={course} main onPress={() => doReprint(order, course)}>
            {t('kds_reprint_course', { n: course })}
          </Button>
        ))}
        {hasWithoutCourse && (
          <Button main wide onPress={() => doReprint(order, 'none')}>
            {t('kds_reprint_without_course')}
          </Button>
        )}
      </div>
    </Dialog>
  );
}

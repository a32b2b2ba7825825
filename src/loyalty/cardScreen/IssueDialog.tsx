import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { Dialog } from '../../ui/dialogs/Dialog.tsx';
import { FormButtons } from '../../ui/dialogs/FormButtons.tsx';
import { Field } from '../../ui/fields/Field.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import style from './IssueDialog.module.css';

interface Props {
  title: string;
  cardUid: string;
  busy: boolean;
  onClose: () => void;
  onIssue: (firstName: string, lastName: string) => void;
}

/** Whose card it will be. */
export function IssueDialog({ title, cardUid, busy, onClose, onIssue }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [firstName, setFirstName] = useState('');
  const [lastName, setLastName] = useState('');
  const confirm = () => {
    const names = [firstName.trim(), lastName.trim()] as const;
    if (names.every(Boolean)) onIssue(...names);
    else showAlert(t('error'), t('cc_err_name_required'));
  };
  return (
    <Dialog
      title={title}
      subtitle={`${t('cc_card')} ${cardUid}`}
      onClose={onClose}
      footer={<FormButtons label={t('cc_issue_confirm')} busy={busy} onConfirm={confirm} onCancel={onClose} />}
    >
      <div className={style.names}>
        <Field label={t('cc_first_name')}>
          <TextInput value={firstName} onChange={setFirstName} autoFocus />
        </Field>
        <Field label={t('cc_last_name')}>
          <TextInput value={lastName} onChange={setLastName} onEnter={confirm} />
        </Field>
      </div>
    </Dialog>
  );
}

import type { ReactNode } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { type OptionGroup, optionGroupsOf, type ProductAddon } from '../../shop/products/catalogue.ts';
import { Choice } from '../../ui/fields/Choice.tsx';
import {
  choicePriceText,
  choicesOf,
  chosenIn,
  isFull,
  isMultipleChoice,
  mostChoices,
  tapChoice,
} from './chosenOptions.ts';
import type { DraftSource, LineDraft } from './lineDraft.ts';
import style from './ProductOptionsModal.module.css';

export interface DraftProps {
  source: DraftSource;
  draft: LineDraft;
  change: (changes: Partial<LineDraft>) => void;
}

function Section({ title, hint, children }: { title: string; hint?: string; children: ReactNode }) {
  return (
    <section aria-label={title}>
      <h3 className={style.heading}>
        {title} {hint && <small>{hint}</small>}
      </h3>
      <div className={style.choices}>{children}</div>
    </section>
  );
}

/** What the buyer can choose: variant, options, extras. */
export function LineChoices({ source: { product }, draft, change }: DraftProps) {
  const t = useLanguageStore((state) => state.t);
  const { variants, addons } = product;
  const hasAddon = ({ id }: ProductAddon) => draft.addons.some((addon) => addon.id === id);
  const tapAddon = (addon: ProductAddon) =>
    change({ addons: hasAddon(addon) ? draft.addons.filter(({ id }) => id !== addon.id) : [...draft.addons, addon] });
  return (
    <>
      {!!variants?.length && (
        <Section title={t('product_variants')}>
          {variants.map((variant) => (
            <Choice
              key={variant.id}
              label={variant.name}
              price={formatChf(variant.priceCents)}
              mark="radio"
              chosen={variant.id === draft.variant?.id}
              onPress={() => change({ variant })}
            />
          ))}
        </Section>
      )}
      {optionGroupsOf(product).map((group) => (
        <OptionGroupChoices key={group.id} group={group} draft={draft} change={change} />
      ))}
      {!!addons?.length && (
        <Section title={t('product_addons')}>
          {addons.map((addon) => (
            <Choice
              key={addon.id}
              label={addon.name}
              price={`+${formatChf(addon.priceCents)}`}
              mark="check"
              chosen={hasAddon(addon)}
              onPress={() => tapAddon(addon)}
            />
          ))}
        </Section>
      )}
    </>
  );
}

function OptionGroupChoices({ group, draft, change }: Omit<DraftProps, 'source'> & { group: OptionGroup }) {
  const t = useLanguageStore((state) => state.t);
  const { options } = draft;
  const choices = choicesOf(group, options);
  if (!choices.length) return null;
  const most = mostChoices(group);
  const least = group.minChoices ?? 0;
  const hint = `${most ? `max ${most}` : t('product_options')}${least > 0 ? ` · min ${least}` : ''}`;
  const isMultiple = isMultipleChoice(group);
  const isChosen = (name: string) => chosenIn(group, options).some(({ optionName }) => optionName === name);
  return (
    <Section title={group.isRequired ? `${group.name} *` : group.name} {...(isMultiple && { hint })}>
      {choices.map((choice) => (
        <Choice
          key={choice.optionName}
          label={choice.optionName}
          price={choicePriceText(group, options, choice)}
          mark={isMultiple ? 'check' : 'radio'}
          chosen={isChosen(choice.optionName)}
          disabled={isFull(group, options) && !isChosen(choice.optionName)}
          onPress={() => change({ options: tapChoice(options, group, choice) })}
        />
      ))}
    </Section>
  );
}

import { CloudOff, X } from 'lucide-react';
import { useLayoutEffect, useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useMenuStore } from '../../shop/products/menuStore.ts';
import { Button } from '../../ui/Button.tsx';
import { Modal } from '../../ui/dialogs/Modal.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { Tabs } from '../../ui/Tabs.tsx';
import { CategoriesTab } from './categories/CategoriesTab.tsx';
import style from './MenuManagerModal.module.css';
import { useMenuData } from './menuData.ts';
import { OptionGroupsTab } from './optionGroups/OptionGroupsTab.tsx';
import { ProductsTab } from './products/ProductsTab.tsx';

const TABS = [
  { key: 'products', labelKey: 'menu_manager_tab_products' },
  { key: 'optionGroups', labelKey: 'menu_manager_tab_option_groups' },
  { key: 'categories', labelKey: 'menu_manager_tab_categories' },
] as const;
type Tab = (typeof TABS)[number]['key'];

interface Props {
  visible: boolean;
  onClose: () => void;
  /** After each change everything has been loaded again. */
  onChanged?: () => void;
}

/** Where the owner changes what the shop sells. Each change goes to the service at once. */
export function MenuManagerModal({ visible, onClose, onChanged }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { loading, loadFailed, categories, optionGroups, taxRates, loadMenuData } = useMenuData();
  const [activeTab, setActiveTab] = useState<Tab>('products');
  const [isNewCategory, setIsNewCategory] = useState(false);
  useLayoutEffect(() => {
    if (!visible) return;
    setActiveTab('products');
    void loadMenuData(true);
  }, [visible, loadMenuData]);
  if (!visible) return null;

  async function reloadAfterChange(): Promise<void> {
    // The register sells from a menu of its own: the next guest pays what is shown here.
    await Promise.all([loadMenuData(false), useMenuStore.getState().load()]);
    onChanged?.();
  }

  return (
    <Modal label={t('menu_manager_title')} className={style.manager} onClose={onClose}>
      <header className={style.head}>
        <h1>{t('menu_manager_title')}</h1>
        <Tabs
          items={TABS.map(({ key, labelKey }) => ({ key, label: t(labelKey) }))}
          value={activeTab}
          onChange={(tab) => {
            setIsNewCategory(false);
            setActiveTab(tab);
          }}
        />
        <IconButton icon={X} label={t('close')} quiet onPress={onClose} />
      </header>
      {loading ? (
        <Spinner large />
      ) : loadFailed ? (
        <EmptyState
          icon={CloudOff}
          title={t('menu_manager_load_error')}
          action={
            <Button kind="primary" main onPress={() => void loadMenuData(true)}>
              {t('menu_manager_retry')}
            </Button>
          }
        />
      ) : activeTab === 'products' ? (
        <ProductsTab
          {...{ categories, optionGroups, taxRates }}
          onChanged={reloadAfterChange}
          onNewCategory={() => {
            setIsNewCategory(true);
            setActiveTab('categories');
          }}
        />
      ) : activeTab === 'optionGroups' ? (
        <OptionGroupsTab optionGroups={optionGroups} onChanged={reloadAfterChange} />
      ) : (
        <CategoriesTab categories={categories} startsNew={isNewCategory} onChanged={reloadAfterChange} />
      )}
    </Modal>
  );
}

import { useDeferredValue, useMemo, useState } from 'react';
import { Select, type SelectProps } from '@/ui/kit';

const MOST_CHOICES = 50;

interface Props<Option> extends SelectProps<Option> {
  options: Option[];
  getOptionLabel: (option: Option) => string;
}

/** A list to choose from that may have thousands of entries: it shows the first that fit what is typed. */
export function SearchSelect<Option>({ options, getOptionLabel, ...rest }: Props<Option>) {
  const [search, setSearch] = useState('');
  const sought = useDeferredValue(search).trim().toLowerCase();
  // biome-ignore lint/correctness/useExhaustiveDependencies: what an option is called depends on the option alone
  const fitting = useMemo(() => {
    const found: Option[] = [];
    for (const option of options) {
      if (getOptionLabel(option).toLowerCase().includes(sought)) found.push(option);
      if (found.length === MOST_CHOICES) break;
    }
    return found;
  }, [options, sought]);
  return (
    <Select
      size="xs"
      isClearable
      noOptionsMessage={() => '검색 결과 없음'}
      {...rest}
      options={fitting}
      getOptionLabel={getOptionLabel}
      filterOption={null}
      inputValue={search}
      onInputChange={setSearch}
    />
  );
}

import { AnimatePresence, motion } from 'motion/react';
import type { ReactNode } from 'react';
import { Tabs } from '@/ui/kit';

/** In with a provider's account, or with an id of one's own. */
export type Way = 'oauth' | 'id';

interface Props {
  /** None when there is only one way. */
  labels?: Record<Way, string>;
  way: Way;
  onChange: (way: Way) => void;
  /** Tells contents of one way apart. */
  contentKey?: string;
  children: ReactNode;
}

/** The ways into the workspace, of which one is on show. */
export const WayTabs = ({ labels, way, onChange, contentKey = way, children }: Props) => (
  <Tabs value={way} onChange={(next) => onChange(next as Way)}>
    {labels && (
      <Tabs.TabList className="mb-4">
        {(['oauth', 'id'] as const).map((value) => (
          <Tabs.TabNav key={value} value={value} className="flex-1 justify-center">
            {labels[value]}
          </Tabs.TabNav>
        ))}
      </Tabs.TabList>
    )}
    <Tabs.TabContent value={way}>
      <AnimatePresence mode="wait" initial={false}>
        <motion.div
          key={contentKey}
          initial={{ opacity: 0 }}
          animate={{ opacity: 1 }}
          exit={{ opacity: 0 }}
          transition={{ duration: 0.2 }}
        >
          {children}
        </motion.div>
      </AnimatePresence>
    </Tabs.TabContent>
  </Tabs>
);

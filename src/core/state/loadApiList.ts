import { createAsyncThunk } from '@reduxjs/toolkit';
import type { ApiRegistryEntry } from './commonState';

/** Fills the list of backend operations from `fetchList`, the client's way to ask for it. */
export const loadApiList = createAsyncThunk(
  'base/common/loadApiList',
  (fetchList: () => Promise<ApiRegistryEntry[]>) => fetchList(),
);
